import { createComponentKey } from '@/automation/flow/atom-keys'
import { changeComponentVersion } from '@/automation/flow/component-definition'
import { ReportedError } from '@/foundation/page/failures'
import { useDefinitionStore } from './definition-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'

/** Changes all nodes that use a component to the given version of this component, in every process. */
export async function updateComponentNodes(componentId: string, version: number): Promise<void> {
  const definitions = useDefinitionStore()
  const isStillOpen = useProcessStore().createOpenCheck()
  const key = createComponentKey(componentId)
  await Promise.all([
    definitions.ensureDefinitions([{ key, version }], 'update'),
    useSavingStore().readNewestVersions(),
  ])
  if (!isStillOpen()) return

  const definition = definitions.definitionOf({ key, version })
  // The failed request for the definition has already shown an error message.
  if (definition?.version !== version) {
    throw new ReportedError(`Version ${version} of ${key} could not be loaded`)
  }
  useProjectDocStore().updateNodes((node) =>
    node.key === key ? changeComponentVersion(node, definition) : node,
  )
}
