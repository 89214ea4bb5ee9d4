import type { ProcessParameter } from '@/api/console/params'
import { Secret } from '@/ui'
import { computed, toRef } from 'vue'

export const isPassword = ({ varType }: Pick<ProcessParameter, 'varType'>) => varType === 'Password'

/**
 * Returns the values of the parameters in the format in which a form restores unsaved input. Passwords are
 * marked as secret, so that they are never stored on this computer.
 */
export const createRestorableFields = (parameters: ProcessParameter[]) =>
  Object.fromEntries(
    parameters.map((parameter) => [
      parameter.id,
      isPassword(parameter) ? computed(() => new Secret(parameter.varValue)) : toRef(parameter, 'varValue'),
    ]),
  )

/**
 * Returns the current parameters of a robot. Parameters whose names are also in the list `stored` get their
 * values from there.
 */
export function applyStoredValues(
  stored: ProcessParameter[],
  robotParameters: ProcessParameter[],
): ProcessParameter[] {
  const values = new Map(stored.map(({ varName, varValue }) => [varName, varValue]))
  return robotParameters.map((parameter) => ({
    ...parameter,
    varValue: values.get(parameter.varName) ?? parameter.varValue,
  }))
}

/**
 * Returns the parameters of a robot that language models can use as a tool. They get the descriptions that
 * were saved for the tool, unless the parameters of the robot have changed since then.
 */
export function createToolParameters(
  savedParameters: ProcessParameter[] = [],
  robotParameters: ProcessParameter[],
): ProcessParameter[] {
  const areTheSame =
    savedParameters.length === robotParameters.length &&
    savedParameters.every(({ id }, index) => id === robotParameters[index]?.id)
  return robotParameters.map((parameter, index) => ({
    ...parameter,
    varDescribe: (areTheSame ? savedParameters[index] : parameter)?.varDescribe ?? '',
  }))
}
