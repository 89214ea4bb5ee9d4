import type { ProcessParameter } from '@/api/console/params'
import { Secret } from '@/ui'
import { computed, toRef, type ComputedRef, type Ref } from 'vue'

export const isPassword = ({ varType }: Pick<ProcessParameter, 'varType'>) => varType === 'Password'

/**
 * Returns the values of the parameters in the format in which a form restores unsaved input. Passwords are
 * marked as secret, so that they are never stored on this computer.
 */
export const createRestorableFields = (
  parameters: ProcessParameter[],
): Record<string, Ref<string> | ComputedRef<Secret>> =>
  Object.fromEntries(
    parameters.map((parameter) => [
      parameter.id,
      isPassword(parameter) ? computed(() => new Secret(parameter.varValue)) : toRef(parameter, 'varValue'),
    ]),
  )

/**
 * Returns the current parameters of a robot. Parameters whose names are also in `storedParameters` get their
 * values from there.
 */
export function applyStoredValues(
  storedParameters: ProcessParameter[],
  robotParameters: ProcessParameter[],
): ProcessParameter[] {
  const values = new Map(storedParameters.map(({ varName, varValue }) => [varName, varValue]))
  return robotParameters.map((parameter) => ({
    ...parameter,
    varValue: values.get(parameter.varName) ?? parameter.varValue,
  }))
}

/**
 * Language models can use a robot as a tool. Returns the parameters of this tool: the parameters of the
 * robot, with the descriptions that were saved for the tool. If the robot's parameters have changed since
 * then, their own descriptions are used.
 */
export function applySavedDescriptions(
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
