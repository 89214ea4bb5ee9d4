import dayjs from 'dayjs'

/** A time as the service has sent it. Where it has sent none, the library would take the present. */
export function shownTime(time: string | undefined, format: string): string {
  const moment = dayjs(time ?? '')
  return moment.isValid() ? moment.format(format) : '--'
}
