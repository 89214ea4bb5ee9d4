import type { ProcessParameter } from '@/api/console/params'
import { Secret } from '@/ui'
import { computed, toRef } from 'vue'

export const isPassword = ({ varType }: Pick<ProcessParameter, 'varType'>) => varType === 'Password'

/**
 * Returns the values of the parameters for the property `typed` of a form, with one field for each parameter.
 * The values of passwords are marked as secret, so that they are never stored on this computer.
 */
export const getUnsavedFields = (parameters: ProcessParameter[]) =>
  Object.fromEntries(
    parameters.map((parameter) => [
      parameter.id,
      isPassword(parameter) ? computed(() => new Secret(parameter.varValue)) : toRef(parameter, 'varValue'),
    ]),
  )

/**
 * Returns the current parameters of a robot, with the values that were kept for parameters of the same name.
 */
export function applyKeptValues(kept: ProcessParameter[], current: ProcessParameter[]): ProcessParameter[] {
  const values = new Map(kept.map(({ varName, varValue }) => [varName, varValue]))
  return current.map((parameter) => ({
    ...parameter,
    varValue: values.get(parameter.varName) ?? parameter.varValue,
  }))
}

/**
 * Returns the parameters of a robot that is offered as a tool. If the parameters are still the same as when
 * the tool was saved, they get the descriptions of the tool. Otherwise, they keep their own descriptions.
 */
export function createToolParameters(
  saved: ProcessParameter[] = [],
  current: ProcessParameter[],
): ProcessParameter[] {
  const areTheSame =
    saved.length === current.length && saved.every(({ id }, index) => id === current[index]?.id)
  return current.map((parameter, index) => ({
    ...parameter,
    varDescribe: (areTheSame ? saved[index] : parameter)?.varDescribe ?? '',
  }))
}
