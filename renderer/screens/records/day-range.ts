import type { Dayjs } from 'dayjs'

export interface WithDayRange {
  timeRange?: [Dayjs, Dayjs] | null
}

/** The first and the last second of the chosen days; empty where none are chosen. */
export function limitsOf(range: WithDayRange['timeRange']): [start: string, end: string] {
  return range ? [range[0].format('YYYY-MM-DD 00:00:00'), range[1].format('YYYY-MM-DD 23:59:59')] : ['', '']
}
