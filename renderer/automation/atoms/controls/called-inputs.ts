/*
 * Loads the parameters of the selected process or Python module in the current robot, and keeps
 * those with `varDirection` 0.
 */
import type { FormItem } from '@/api/console/atoms'
import { paramAll, type ProcessParameter } from '@/api/console/params'
import { useProcessStore } from '../../project/document/process-store'

/** What the process or module takes that a parameter could choose. */
export async function calledInputs(chooser: FormItem | undefined, id: string): Promise<ProcessParameter[]> {
  // Nothing is selected yet, so no request is needed.
  if (!id) return []
  // The id alone doesn't show its kind. Without this filter, it counts as a process id.
  const isModule = chooser?.formType?.params?.filters?.includes('PyModule')
  const scope = isModule ? { moduleId: id } : { processId: id }
  const parameters = await paramAll({ robotId: useProcessStore().project.id, ...scope })
  return parameters.filter(({ varDirection }) => varDirection === 0)
}
