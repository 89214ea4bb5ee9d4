import type { FrequencyFlag, Schedule } from '@/api/engine/triggers'
import { clamp, difference, omit, pick } from 'es-toolkit'

export const TIME_FORMAT = 'YYYY-MM-DD HH:mm:ss'

/** The fields of a schedule that may be empty in the form. */
type OptionalField = 'time_expression' | 'minutes' | 'hours' | 'months' | 'end_time'

/**
 * The form for a schedule. Daily, weekly and all other frequencies use the same fields. A number is undefined
 * while its input field is empty.
 */
export interface ScheduleForm extends Required<Omit<Schedule, OptionalField>> {
  time_expression: string | undefined
  minutes: number | undefined
  hours: number | undefined
  months: number | undefined
  end_time_checked: boolean
  end_time: string | undefined
}

export const NUMBER_FIELDS = ['months', 'hours', 'minutes'] as const
export type NumberField = (typeof NUMBER_FIELDS)[number]

/**
 * The settings that are saved for each frequency. Settings that aren't in any of these lists are always
 * saved.
 */
const USED_SETTINGS: Record<FrequencyFlag, Exclude<keyof Schedule, 'frequency_flag' | 'end_time'>[]> = {
  regular: ['time_expression'],
  minutes: ['minutes'],
  hours: ['minutes', 'hours'],
  days: ['minutes', 'hours'],
  weeks: ['minutes', 'hours', 'weeks'],
  months: ['minutes', 'hours', 'weeks', 'months'],
  advance: ['cron_expression'],
}

export function getAllowedRange(field: NumberField, frequency: FrequencyFlag): { min: number; max: number } {
  if (field === 'months') return { min: 1, max: 12 }
  // An interval, such as "every 3 hours", must be at least 1 and can last a whole day.
  const isInterval = field === frequency
  const min = isInterval ? 1 : 0
  if (field === 'minutes') return { min, max: 59 }
  return { min, max: isInterval ? 24 : 23 }
}

/**
 * Called when the user has selected another frequency, such as "weekly". Corrects numbers that are impossible
 * with this frequency. The returned function undoes the corrections. Call it when the user selects the next
 * frequency.
 */
export function correctNumbersForFrequency(form: ScheduleForm): () => void {
  const before = pick(form, [...NUMBER_FIELDS])
  for (const field of NUMBER_FIELDS) {
    const { min, max } = getAllowedRange(field, form.frequency_flag)
    if (USED_SETTINGS[form.frequency_flag].includes(field)) form[field] = clamp(form[field] ?? min, min, max)
  }
  const fitted = pick(form, [...NUMBER_FIELDS])
  return () => {
    for (const field of NUMBER_FIELDS) if (form[field] === fitted[field]) form[field] = before[field]
  }
}

/** Converts the values of the form to a schedule, without the end time. */
export function toSchedule({ end_time, end_time_checked, frequency_flag, ...form }: ScheduleForm): Schedule {
  const { minutes, hours, months } = form
  const all = {
    ...form,
    minutes: Number(minutes ?? 0),
    hours: Number(hours ?? 0),
    months: [Number(months ?? 0)],
  }
  const unusedSettings = difference(Object.values(USED_SETTINGS).flat(), USED_SETTINGS[frequency_flag])
  return { frequency_flag, ...omit(all, unusedSettings) }
}
