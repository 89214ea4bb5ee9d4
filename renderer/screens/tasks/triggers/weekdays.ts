import { lookUpText } from '@/foundation/i18n/i18n'

/**
 * The translation keys of the weekdays. Stored triggers contain the index of a weekday in this list, so 0 is
 * Monday.
 */
export const weekdayKeys = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']

export const getWeekdayName = (weekday: number): string =>
  lookUpText('weekOptions', weekdayKeys[weekday] ?? '')
