import dayjs from 'dayjs'

/**
 * Format of all times that are stored or sent to the client, in local time. Times in this format can be
 * sorted as strings.
 */
export const TIME_FORMAT = 'YYYY-MM-DD HH:mm:ss'

export function currentTime(): string {
  return dayjs().format(TIME_FORMAT)
}
