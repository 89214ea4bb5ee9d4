import { componentAtomKey } from '@/automation/flow/atom-keys'
import { inComponentVersion } from '@/automation/flow/component-definition'
import { ToldError } from '@/foundation/page/failures'
import { useDefinitionStore } from './definition-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'

/** Brings the nodes of a component, in every process, to one of its versions. */
export async function updateComponentNodes(componentId: string, version: number): Promise<void> {
  const definitions = useDefinitionStore()
  const isStillOpen = useProcessStore().stillOpen()
  const key = componentAtomKey(componentId)
  await Promise.all([definitions.ensureDefinitions([{ key, version }], 'update'), useSavingStore().catchUp()])
  if (!isStillOpen()) return

  const definition = definitions.definitionOf({ key, version })
  // The request for the definition has told why.
  if (definition?.version !== version) throw new ToldError(`Version ${version} of ${key} could not be loaded`)
  useProjectDocStore().updateNodes((node) => (node.key === key ? inComponentVersion(node, definition) : node))
}
