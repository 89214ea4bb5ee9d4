import { parseTriggerSettings } from '@/api/console/trigger-settings'
import type { TaskType, TriggerSettings } from '@/api/engine/triggers'
import { t } from '@/foundation/i18n/i18n'
import { getWeekdayName } from './weekdays'

const weekdayList = (weekdays: number[]) =>
  weekdays
    .toSorted((first, second) => first - second)
    .map(getWeekdayName)
    .join(t('taskCondition.weekdaySeparator'))

/**
 * Returns `entries`. If the list is missing, the stored settings of the trigger are incomplete, and an error
 * is thrown.
 */
function requireList<Entry>(entries?: Entry[]): Entry[] {
  if (!entries) throw new TypeError('A list is missing')
  return entries
}

function scheduleText(settings: TriggerSettings): string {
  const { frequency_flag, time_expression, cron_expression, hours, minutes = 0, weeks, months } = settings
  const time = { hours, minutes: String(minutes).padStart(2, '0') }
  switch (frequency_flag) {
    case 'regular':
      return t('taskCondition.regular', { time_expression })
    case 'advance':
      return t('taskCondition.advance', { cron_expression })
    case 'minutes':
    case 'hours':
      return t(`taskCondition.${frequency_flag}`, { hours, minutes })
    case 'days':
      return t('taskCondition.days', time)
    case 'weeks':
      return t('taskCondition.weeks', { ...time, weeks: weekdayList(requireList(weeks)) })
    case 'months':
      return t('taskCondition.months', {
        ...time,
        weeks: weekdayList(requireList(weeks)),
        months: requireList(months)[0],
      })
    default:
      return ''
  }
}

/** For each kind of trigger, a function that describes the settings of the trigger in one line. */
const descriptions: Record<TaskType, (settings: TriggerSettings) => string> = {
  schedule: scheduleText,
  manual: () => t('taskCondition.manual'),
  file: ({ directory }) => t('taskCondition.file', { directory }),
  hotKey: ({ shortcuts }) => t('taskCondition.hotKey', { shortcuts: requireList(shortcuts).join(' + ') }),
  mail: ({ interval_time }) => t('taskCondition.mail', { interval_time }),
}

/** Describes in one line when a task starts. Returns an empty string if the settings can't be read. */
export function conditionInfoRender(type: TaskType, taskJson: string): string {
  try {
    const settings = parseTriggerSettings(taskJson)
    return descriptions[type]?.(settings) ?? t('taskCondition.unknown')
  } catch (error) {
    // Log only the name of the error. Its message quotes the settings, which may contain the authorization
    // code of a mailbox.
    console.warn('conditionInfoRender: ', error instanceof Error && error.name)
    return ''
  }
}
