import { t, lookUpText } from '@/foundation/i18n/i18n'
import { validateCronExpression } from '../triggers/cron'
import type { TaskForm } from './task-form'
import { parseFileTypes, MAIL_RULE_TEXTS } from './trigger-forms'

const LONGEST_NAME = 20

const errorUnless = (isValid: unknown, key: string) => (isValid ? '' : lookUpText('taskRuleRequire', key))

function getCronError(expression: string): string {
  if (!expression.trim()) return t('taskRuleRequire.cronRequired')
  const [error] = validateCronExpression(expression)
  return error ? t(`cronEditor.errors.${error.code}`, { value: error.value ?? '' }) : ''
}

/**
 * Returns an error message for each field of the task form, or an empty string if the value is valid.
 * Messages for fields that aren't displayed have no effect.
 */
export const validateTaskForm = ({ name, robotInfoList, schedule, file, mail, hotkey }: TaskForm) => ({
  name:
    errorUnless(name.trim(), 'taskNameRequired') || errorUnless(name.length <= LONGEST_NAME, 'taskNameMax'),
  robotInfoList: errorUnless(robotInfoList.length, 'robotsRequired'),
  time_expression: errorUnless(schedule.time_expression, 'timeRequired'),
  minutes: errorUnless(schedule.minutes, 'minutesRequired'),
  hours: errorUnless(schedule.hours, 'hoursRequired'),
  weeks: errorUnless(schedule.weeks.length, 'weeksRequired'),
  months: errorUnless(schedule.weeks.length, 'weeksRequired'),
  cron_expression: getCronError(schedule.cron_expression),
  end_time: errorUnless(!schedule.end_time_checked || schedule.end_time, 'endTimeRequired'),
  directory: errorUnless(file.directory.trim(), 'directoryRequired'),
  files_or_type: errorUnless(parseFileTypes(file).length, 'filesOrTypeRequired'),
  events: errorUnless(file.events.length, 'eventsRequired'),
  userMail: errorUnless(mail.user_mail, 'mailRequired'),
  intervalTime: errorUnless(mail.interval_time, 'intervalTimeRequired'),
  mailRules: errorUnless(
    mail.condition === 'all' || mail.attachment || MAIL_RULE_TEXTS.some((field) => mail[field]),
    'mailExpressionRequired',
  ),
  hotkey: errorUnless(hotkey.shortcuts.length && hotkey.key, 'hotkeyRequired'),
})
