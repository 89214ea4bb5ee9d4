import { textIn } from '@/foundation/i18n/i18n'

/** Triggers count them from 0 for Monday. */
export const weekdayKeys = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']

export const weekdayName = (weekday: number) => textIn('weekOptions', weekdayKeys[weekday] ?? '')
