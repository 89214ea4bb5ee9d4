/*
 * Formats the time of a version relative to `now`. Calendar days count, not periods of 24 hours,
 * and a missing time becomes `--`.
 */
import { t } from '@/foundation/i18n/i18n'
import dayjs from 'dayjs'

export function formatVersionTime(updateTime: string | undefined, now = dayjs()): string {
  if (!updateTime) return '--'
  const time = dayjs(updateTime)
  if (time.isSame(now, 'day')) return `${t('today')} ${time.format('HH:mm')}`
  if (time.isSame(now.subtract(1, 'day'), 'day')) return `${t('yesterday')} ${time.format('HH:mm')}`
  return time.format(t('common.dateTimeFormat'))
}
