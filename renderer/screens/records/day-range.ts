export interface WithDayRange {
  /** The first and the last day that the user has chosen. */
  timeRange?: [start: string, end: string] | null
}

/** Returns the first and the last second of the chosen days. Both are empty strings if no days are chosen. */
export function getTimeLimits(range: WithDayRange['timeRange']): [start: string, end: string] {
  return range ? [`${range[0]} 00:00:00`, `${range[1]} 23:59:59`] : ['', '']
}
