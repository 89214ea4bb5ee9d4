import type { FormItem } from '@/api/console/atoms'
import { paramAll, type ProcessParameter } from '@/api/console/params'
import { useProcessStore } from '../../project/document/process-store'

/**
 * Loads the input parameters of a process or Python module. `selectItem` is the parameter in which the user
 * selects this process or module.
 */
export async function loadCalledInputs(
  selectItem: FormItem | undefined,
  resourceId: string,
): Promise<ProcessParameter[]> {
  if (!resourceId) return []
  const isModule = selectItem?.formType?.params?.filters?.includes('PyModule')
  const scope = isModule ? { moduleId: resourceId } : { processId: resourceId }
  const parameters = await paramAll({ robotId: useProcessStore().project.id, ...scope })
  return parameters.filter(({ varDirection }) => varDirection === 0)
}
