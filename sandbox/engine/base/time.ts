import dayjs from 'dayjs'

/** Local time, as pages show it; such texts sort by time. */
export const TIME_FORMAT = 'YYYY-MM-DD HH:mm:ss'

export function currentTime(): string {
  return dayjs().format(TIME_FORMAT)
}
