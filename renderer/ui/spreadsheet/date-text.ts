const SECONDS_A_DAY = 86_400
/** The number that spreadsheets give to 1 January 1970. */
const UNIX_EPOCH = 25_569
/** The 29 February 1900, which spreadsheets count although it never was. */
const EXTRA_DAY = 60

const twoDigits = (number: number) => String(Math.floor(number)).padStart(2, '0')

/** A spreadsheet keeps dates and times as numbers of days; only the cell's format tells. None for a plain number. */
export function dateText(days: number, format = '', dayOffset = 0): string | undefined {
  // Without literal texts, colours and currencies.
  const codes = format.replace(/"[^"]*"|[\\_*].|\[(?![hms]+\])[^\]]*\]|general/gi, '')
  if (!/[ymdhs]/i.test(codes) || days < 0) return undefined
  const seconds = Math.round(days * SECONDS_A_DAY)
  if (/[hs]/i.test(codes) && !/[yd]/i.test(codes)) {
    return [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(twoDigits).join(':')
  }
  const shift = dayOffset - UNIX_EPOCH + (days >= 1 && days + dayOffset < EXTRA_DAY ? 1 : 0)
  const date = new Date((seconds + shift * SECONDS_A_DAY) * 1000)
  if (!(date.getUTCFullYear() <= 9999)) return undefined
  return date.toISOString().slice(0, 19).replace('T00:00:00', '').replace('T', ' ')
}
