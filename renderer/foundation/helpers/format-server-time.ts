import dayjs from 'dayjs'

/**
 * Formats a time that the server has sent, or returns "--" if there is none. dayjs would format undefined as
 * the current time, so an empty string is passed instead.
 */
export function formatServerTime(time: string | undefined, format: string): string {
  const date = dayjs(time ?? '')
  return date.isValid() ? date.format(format) : '--'
}
