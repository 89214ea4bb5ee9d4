/**
 * Splits, builds and validates cron expressions with five fields, in which weekdays count from 0
 * for Monday to 6 for Sunday. Validation splits the text into fields, then each field at its
 * commas, and checks every part against the range of its field. Matching a preset splits the text
 * and builds it again, so that differences in spacing don't matter. The order of this list is the
 * order of the fields in the written expression.
 */
export const CRON_FIELDS = ['minute', 'hour', 'day', 'month', 'dayOfWeek'] as const

export type CronField = (typeof CRON_FIELDS)[number]
type CronFields = Record<CronField, string>
type CronErrorCode = 'empty' | 'fieldCount' | 'token' | 'range' | 'step' | 'reversed' | 'unsupported'

export interface CronError {
  field: CronField | 'expression'
  code: CronErrorCode
  value?: string
}

/**
 * A 7 is also accepted as Sunday when reading, but is written as this number.
 */
const SUNDAY = 6
const RANGES: Record<CronField, { min: number; max: number; names?: string[] }> = {
  minute: { min: 0, max: 59 },
  hour: { min: 0, max: 23 },
  day: { min: 1, max: 31 },
  month: { min: 1, max: 12, names: 'jan feb mar apr may jun jul aug sep oct nov dec'.split(' ') },
  dayOfWeek: { min: 0, max: SUNDAY, names: 'mon tue wed thu fri sat sun'.split(' ') },
}

export const CRON_PRESETS = [
  { key: 'everyMinute', expression: '* * * * *' },
  { key: 'everyFiveMinutes', expression: '*/5 * * * *' },
  { key: 'everyHour', expression: '0 * * * *' },
  { key: 'everyDay', expression: '0 9 * * *' },
  { key: 'weekdayMorning', expression: '0 9 * * 0-4' },
  { key: 'everyWeekMonday', expression: '0 9 * * 0' },
  { key: 'everyMonthFirstDay', expression: '0 9 1 * *' },
] as const

export const CRON_DEFAULT_FIELDS: CronFields = {
  minute: '0',
  hour: '9',
  day: '*',
  month: '*',
  dayOfWeek: '*',
}

const isDigits = (text: string) => /^\d+$/.test(text)

/**
 * Returns undefined unless there are exactly five fields. The text is trimmed first because
 * leading spaces would otherwise produce an empty first field.
 */
export function splitCronExpression(text: string): CronFields | undefined {
  const [minute, hour, day, month, dayOfWeek, ...rest] = text.trim().split(/\s+/)
  return minute && hour && day && month && dayOfWeek && !rest.length
    ? { minute, hour, day, month, dayOfWeek }
    : undefined
}

export function buildCronExpression(fields: CronFields): string {
  // Users may write 7 for Sunday. Replace it by the number that we use for Sunday. A 7 after a slash, as in
  // "*/7", is a step and must stay.
  const dayOfWeek = fields.dayOfWeek.replace(/(?<![\d/])7(?!\d)/g, String(SUNDAY))
  const written = { ...fields, dayOfWeek }
  // A blank field becomes "*", because leaving it out would shift the fields after it.
  return CRON_FIELDS.map((field) => written[field].trim() || '*').join(' ')
}

export function matchCronPreset(text: string) {
  const fields = splitCronExpression(text)
  return fields && CRON_PRESETS.find(({ expression }) => expression === buildCronExpression(fields))?.key
}

/**
 * Returns the number for a name or a digit string, or an error code. Callers tell them apart by
 * checking for a string. Names count from the minimum of the field, so "jan" is 1 but "mon" is 0.
 */
function parseCronValue(text: string, field: CronField): number | 'token' | 'range' {
  const { min, max, names = [] } = RANGES[field]
  if (names.includes(text.toLowerCase())) return min + names.indexOf(text.toLowerCase())
  if (!isDigits(text)) return 'token'
  const value = Number(text)
  // Must come before the range check, which would reject 7 because the maximum is 6.
  if (field === 'dayOfWeek' && value === 7) return SUNDAY
  return value < min || value > max ? 'range' : value
}

/**
 * Checks one part of a field in a cron expression, for example "1-5" if the field is "1-5,7". Returns an
 * error code, or undefined if this part is valid.
 */
function parseCronField(item: string, field: CronField): CronErrorCode | undefined {
  if (/[?#]|^l(ast)?$/i.test(item)) return 'unsupported'
  const [base = '', step = '', ...moreSteps] = item.split('/')
  if (moreSteps.length) return 'token'
  const isStepWrong = step !== '' && !(isDigits(step) && Number(step) >= 1)
  if (base === '*') return isStepWrong ? 'step' : undefined

  const [, first, second] = /^([a-z\d]+)(?:-([a-z\d]+))?$/i.exec(base) ?? []
  if (!first) return 'token'
  const start = parseCronValue(first, field)
  // A wrong value is reported before a wrong step, so each part yields at most one error.
  if (typeof start === 'string') return start
  if (isStepWrong) return 'step'
  // With a step, a single value starts a range up to the maximum: "5/10" for minutes means 5 to
  // 59. Without one, the range is just that value.
  const openEnd = step ? RANGES[field].max : start
  const end = second ? parseCronValue(second, field) : openEnd
  if (typeof end === 'string') return end
  if (start > end) return 'reversed'
  // The step must fit into the range: "1-5/10" fails because 10 > 4. A missing step counts as 0
  // and passes.
  return Number(step) > end - start ? 'step' : undefined
}

export function validateCronExpression(text: string): CronError[] {
  if (!text.trim()) return [{ field: 'expression', code: 'empty' }]
  const fields = splitCronExpression(text)
  if (!fields) return [{ field: 'expression', code: 'fieldCount', value: text.trim() }]
  return CRON_FIELDS.flatMap((field): CronError[] => {
    const items = fields[field].split(',')
    // An empty part hides the other errors of its field: "1,,99" reports only "empty", although 99
    // is out of range for a day.
    if (items.includes('')) return [{ field, code: 'empty', value: fields[field] }]
    return items.flatMap((value) => {
      const code = parseCronField(value, field)
      return code ? [{ field, code, value }] : []
    })
  })
}
