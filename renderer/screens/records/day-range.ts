export interface WithDayRange {
  /** The first and the last day of the period by which the user filters the run records. */
  timeRange?: [start: string, end: string] | null
}

/**
 * Returns the first and the last second of the period that the user has chosen. Both are empty strings if no
 * period is chosen.
 */
export function getStartAndEndTime(period: WithDayRange['timeRange']): [start: string, end: string] {
  return period ? [`${period[0]} 00:00:00`, `${period[1]} 23:59:59`] : ['', '']
}
