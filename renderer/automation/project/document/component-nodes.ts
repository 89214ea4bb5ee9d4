import { createComponentKey } from '@/automation/flow/atom-keys'
import { changeComponentVersion } from '@/automation/flow/component-definition'
import { ReportedError } from '@/foundation/page/failures'
import { useDefinitionStore } from './definition-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'

/**
 * Changes all actions that use a reusable component to the given version of this component, in every flow of
 * the open robot.
 */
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
  // The definition could not be loaded. The user has already seen an error message.
  if (definition?.version !== version) {
    throw new ReportedError(`Version ${version} of ${key} could not be loaded`)
  }
  useProjectDocStore().updateNodes((node) =>
    node.key === key ? changeComponentVersion(node, definition) : node,
  )
}
