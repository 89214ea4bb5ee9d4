const DAY_MS = 86_400_000

/**
 * The number or date in a text such as "No. 7 b", and the text around it. To continue a series of such texts,
 * the number is increased.
 */
interface Countable {
  surroundingText: string
  /**
   * The number, or the date as days since 1970. This is a bigint, because an identity number has more digits
   * than a JavaScript number can hold.
   */
  number: bigint
  write: (number: bigint) => string
}

function parseDate(text: string): Countable | undefined {
  const [, year = '', mark = '', month = '', day = '', time = ''] =
    /^(\d{4})([-/])(\d{1,2})\2(\d{1,2})( .*)?$/.exec(text) ?? []
  const width = month.length + day.length === 4 || /^0/.test(month) || /^0/.test(day) ? 2 : 1
  const write = (days: bigint) => {
    const date = new Date(Number(days) * DAY_MS)
    const parts = [date.getUTCMonth() + 1, date.getUTCDate()].map((part) => String(part).padStart(width, '0'))
    return [date.getUTCFullYear(), ...parts].join(mark) + time
  }
  const number = BigInt(Date.UTC(Number(year), Number(month) - 1, Number(day)) / DAY_MS)
  return year && write(number) === text ? { surroundingText: mark + time, number, write } : undefined
}

function parseLastNumber(text: string): Countable | undefined {
  const [, before = '', digits = '', after = ''] = /^(.*?)(\d+)(\D*)$/s.exec(text) ?? []
  const write = (number: bigint) =>
    before + String(number < 0n ? -number : number).padStart(digits.length, '0') + after
  return digits ? { surroundingText: `${before}\n${after}`, number: BigInt(digits), write } : undefined
}

export const findNumberOrDate = (text: string): Countable | undefined =>
  parseDate(text) ?? parseLastNumber(text)

/**
 * Returns `count` texts that continue a series such as "No. 1", "No. 2", or that precede it if `isBackwards`
 * is true. If the given texts have no common step, they are repeated.
 */
export function extendTextSeries(texts: readonly string[], count: number, isBackwards = false): string[] {
  const ordered = isBackwards ? texts.toReversed() : texts
  const series = ordered.flatMap((text) => findNumberOrDate(text) ?? [])
  const steps = new Set(series.slice(1).map(({ number }, index) => number - (series[index]?.number ?? 0n)))
  const [step = isBackwards ? -1n : 1n] = steps
  const last = series.at(-1)
  const more = Array.from({ length: count }, (_, index) =>
    last && steps.size < 2
      ? last.write(last.number + step * BigInt(index + 1))
      : (ordered[index % ordered.length] ?? ''),
  )
  return isBackwards ? more.toReversed() : more
}
