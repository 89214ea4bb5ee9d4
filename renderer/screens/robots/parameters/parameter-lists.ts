import type { ProcessParameter } from '@/api/console/params'
import { Secret } from '@/ui'
import { computed, toRef } from 'vue'

export const isPassword = ({ varType }: Pick<ProcessParameter, 'varType'>) => varType === 'Password'

/** For a form's `typed`: each parameter is a field of its own there, and no password is ever written down. */
export const typedValues = (parameters: ProcessParameter[]) =>
  Object.fromEntries(
    parameters.map((parameter) => [
      parameter.id,
      isPassword(parameter) ? computed(() => new Secret(parameter.varValue)) : toRef(parameter, 'varValue'),
    ]),
  )

/** The robot's parameters with the values that were kept for them, by name. */
export function withValuesOf(kept: ProcessParameter[], current: ProcessParameter[]): ProcessParameter[] {
  const values = new Map(kept.map(({ varName, varValue }) => [varName, varValue]))
  return current.map((parameter) => ({
    ...parameter,
    varValue: values.get(parameter.varName) ?? parameter.varValue,
  }))
}

/** A tool keeps its descriptions as long as the robot has the very same parameters. */
export function toolParameters(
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
