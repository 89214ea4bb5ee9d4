const SECONDS_A_DAY = 86_400
/** Spreadsheets store a date as a number of days. This number stands for 1 January 1970. */
const UNIX_EPOCH = 25_569
/** This number stands for 29 February 1900. Spreadsheets count this day, although it never existed. */
const EXTRA_DAY = 60

const twoDigits = (number: number) => String(Math.floor(number)).padStart(2, '0')

/**
 * Converts a date or time, which spreadsheets store as a number of days, to a text such as "2024-03-05".
 * Returns undefined if `format`, the number format of the cell, isn't a format for dates or times.
 * `epochOffsetInDays` is only needed for workbooks that don't count the days from 1900.
 */
export function formatSpreadsheetDate(days: number, format = '', epochOffsetInDays = 0): string | undefined {
  // Remove fixed texts, colours and currencies from the format, because their letters don't stand for parts
  // of a date.
  const codes = format.replace(/"[^"]*"|[\\_*].|\[(?![hms]+\])[^\]]*\]|general/gi, '')
  if (!/[ymdhs]/i.test(codes) || days < 0) return undefined
  const seconds = Math.round(days * SECONDS_A_DAY)
  if (/[hs]/i.test(codes) && !/[yd]/i.test(codes)) {
    return [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(twoDigits).join(':')
  }
  const shift = epochOffsetInDays - UNIX_EPOCH + (days >= 1 && days + epochOffsetInDays < EXTRA_DAY ? 1 : 0)
  const date = new Date((seconds + shift * SECONDS_A_DAY) * 1000)
  if (!(date.getUTCFullYear() <= 9999)) return undefined
  return date.toISOString().slice(0, 19).replace('T00:00:00', '').replace('T', ' ')
}
