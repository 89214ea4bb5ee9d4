import { t, textIn } from '@/foundation/i18n/i18n'
import { validateCronExpression } from '../triggers/cron'
import type { TaskForm } from './task-form'
import { fileTypesOf, MAIL_RULE_TEXTS } from './trigger-panes'

const LONGEST_NAME = 20

const unless = (isFine: unknown, rule: string) => (isFine ? '' : textIn('taskRuleRequire', rule))

function cronFault(expression: string): string {
  if (!expression.trim()) return t('taskRuleRequire.cronRequired')
  const [error] = validateCronExpression(expression)
  return error ? t(`cronEditor.errors.${error.code}`, { value: error.value ?? '' }) : ''
}

/** What is wrong with each item of the form; empty where nothing is. Only those that are shown count. */
export const faultsOf = ({ name, robotInfoList, schedule, file, mail, hotkey }: TaskForm) => ({
  name: unless(name.trim(), 'taskNameRequired') || unless(name.length <= LONGEST_NAME, 'taskNameMax'),
  robotInfoList: unless(robotInfoList.length, 'robotsRequired'),
  time_expression: unless(schedule.time_expression, 'timeRequired'),
  minutes: unless(schedule.minutes, 'minutesRequired'),
  hours: unless(schedule.hours, 'hoursRequired'),
  weeks: unless(schedule.weeks.length, 'weeksRequired'),
  months: unless(schedule.weeks.length, 'weeksRequired'),
  cron_expression: cronFault(schedule.cron_expression),
  end_time: unless(!schedule.end_time_checked || schedule.end_time, 'endTimeRequired'),
  directory: unless(file.directory.trim(), 'directoryRequired'),
  files_or_type: unless(fileTypesOf(file).length, 'filesOrTypeRequired'),
  events: unless(file.events.length, 'eventsRequired'),
  userMail: unless(mail.user_mail, 'mailRequired'),
  intervalTime: unless(mail.interval_time, 'intervalTimeRequired'),
  mailRules: unless(
    mail.condition === 'all' || mail.attachment || MAIL_RULE_TEXTS.some((rule) => mail[rule]),
    'mailExpressionRequired',
  ),
  hotkey: unless(hotkey.shortcuts.length && hotkey.key, 'hotkeyRequired'),
})
