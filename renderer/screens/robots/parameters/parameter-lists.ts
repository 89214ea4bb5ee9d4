import type { ProcessParameter } from '@/api/console/params'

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
