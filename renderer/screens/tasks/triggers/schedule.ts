import type { FrequencyFlag, Schedule } from '@/api/engine/triggers'
import { clamp, difference, omit, pick } from 'es-toolkit'

export const TIME_FORMAT = 'YYYY-MM-DD HH:mm:ss'

/** Those of a schedule's fields that its form may hold empty. */
type EmptiedField = 'time_expression' | 'minutes' | 'hours' | 'months' | 'end_time'

/** The modes share its fields. A number is missing while its box is empty. */
export interface ScheduleForm extends Required<Omit<Schedule, EmptiedField>> {
  time_expression: string | undefined
  minutes: number | undefined
  hours: number | undefined
  months: number | undefined
  end_time_checked: boolean
  end_time: string | undefined
}

export const NUMBER_FIELDS = ['months', 'hours', 'minutes'] as const
export type NumberField = (typeof NUMBER_FIELDS)[number]

/** The settings that belong to some modes only. Any other is stored in every mode. */
const SETTINGS: Record<FrequencyFlag, Exclude<keyof Schedule, 'frequency_flag' | 'end_time'>[]> = {
  regular: ['time_expression'],
  minutes: ['minutes'],
  hours: ['minutes', 'hours'],
  days: ['minutes', 'hours'],
  weeks: ['minutes', 'hours', 'weeks'],
  months: ['minutes', 'hours', 'weeks', 'months'],
  advance: ['cron_expression'],
}

export function rangeOf(field: NumberField, mode: FrequencyFlag): { min: number; max: number } {
  if (field === 'months') return { min: 1, max: 12 }
  // An interval can't be empty, and may be a whole day.
  const isInterval = field === mode
  const min = isInterval ? 1 : 0
  if (field === 'minutes') return { min, max: 59 }
  return { min, max: isInterval ? 24 : 23 }
}

/**
 * What was typed for another mode may lie outside this one's ranges. Answers how to give that back, for when the user
 * only had a look.
 */
export function fitToMode(form: ScheduleForm): () => void {
  const before = pick(form, [...NUMBER_FIELDS])
  for (const field of NUMBER_FIELDS) {
    const { min, max } = rangeOf(field, form.frequency_flag)
    if (SETTINGS[form.frequency_flag].includes(field)) form[field] = clamp(form[field] ?? min, min, max)
  }
  const fitted = pick(form, [...NUMBER_FIELDS])
  return () => {
    for (const field of NUMBER_FIELDS) if (form[field] === fitted[field]) form[field] = before[field]
  }
}

/** Without the end time. */
export function scheduleOf({ end_time, end_time_checked, frequency_flag, ...form }: ScheduleForm): Schedule {
  const { minutes, hours, months } = form
  const all = {
    ...form,
    minutes: Number(minutes ?? 0),
    hours: Number(hours ?? 0),
    months: [Number(months ?? 0)],
  }
  const ofOtherModes = difference(Object.values(SETTINGS).flat(), SETTINGS[frequency_flag])
  return { frequency_flag, ...omit(all, ofOtherModes) }
}
