import dayjs from 'dayjs'

/**
 * Formats a time that a service has sent, or returns "--" if the service has sent none. dayjs would format
 * undefined as the current time, so an empty string is passed instead.
 */
export function formatServiceTime(time: string | undefined, format: string): string {
  const date = dayjs(time ?? '')
  return date.isValid() ? date.format(format) : '--'
}
