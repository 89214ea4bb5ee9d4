import type { FrequencyFlag, Schedule } from '@/api/engine/triggers'
import { clamp, pick } from 'es-toolkit'

export const TIME_FORMAT = 'YYYY-MM-DD HH:mm:ss'

/** The modes share its fields. A number is missing while its box is empty. */
export interface ScheduleForm {
  frequency_flag: FrequencyFlag
  time_expression?: string
  cron_expression: string
  minutes?: number
  hours?: number
  weeks: number[]
  months?: number
  end_time_checked: boolean
  end_time?: string
}

export const NUMBER_FIELDS = ['months', 'hours', 'minutes'] as const
export type NumberField = (typeof NUMBER_FIELDS)[number]

/** The settings that each mode stores, in their order. */
const SETTINGS: Record<FrequencyFlag, (keyof Schedule)[]> = {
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

/** What was typed for another mode may lie outside this one's ranges. */
export function fitToMode(form: ScheduleForm): void {
  for (const field of NUMBER_FIELDS) {
    const { min, max } = rangeOf(field, form.frequency_flag)
    if (SETTINGS[form.frequency_flag].includes(field)) form[field] = clamp(form[field] ?? min, min, max)
  }
}

/** Without the end time. */
export function scheduleOf(form: ScheduleForm): Schedule {
  const { minutes, hours, months } = form
  const all = { ...form, minutes: minutes ?? 0, hours: hours ?? 0, months: [months ?? 0] }
  return pick(all, ['frequency_flag', ...SETTINGS[form.frequency_flag]])
}
