import type { FormItem } from '@/api/console/atoms'
import { paramAll, type ProcessParameter } from '@/api/console/params'
import { useProcessStore } from '../../project/document/process-store'

/**
 * Loads the input parameters of the sub-flow or Python module that an action calls. `selectionParameter` is
 * the parameter of the action in which the user has selected this flow or module.
 */
export async function loadInputsOfCalledFlow(
  selectionParameter: FormItem | undefined,
  flowOrModuleId: string,
): Promise<ProcessParameter[]> {
  if (!flowOrModuleId) return []
  const isModule = selectionParameter?.formType?.params?.filters?.includes('PyModule')
  const scope = isModule ? { moduleId: flowOrModuleId } : { processId: flowOrModuleId }
  const parameters = await paramAll({ robotId: useProcessStore().project.id, ...scope })
  return parameters.filter(({ varDirection }) => varDirection === 0)
}
