export interface WithDayRange {
  /** The first and the last of the chosen days. */
  timeRange?: [start: string, end: string] | null
}

/** The first and the last second of the chosen days; empty where none are chosen. */
export function limitsOf(range: WithDayRange['timeRange']): [start: string, end: string] {
  return range ? [`${range[0]} 00:00:00`, `${range[1]} 23:59:59`] : ['', '']
}
