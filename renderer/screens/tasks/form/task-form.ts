import type { ExceptionalMode, StoredTask, TaskRobotEntry, TriggerTask } from '@/api/console/tasks'
import type { FileTrigger, MailTrigger, TaskType, TriggerSettings } from '@/api/engine/triggers'
import { dropNulls } from '@/foundation/helpers/drop-nulls'
import { parseJson } from '@/foundation/helpers/parse-json'
import { compact, isPlainObject, isString, omit, pick, uniq } from 'es-toolkit'
import { mailFlagOf } from '../mail/mail-services'
import { scheduleOf, type ScheduleForm } from '../triggers/schedule'

export interface FileForm extends Omit<FileTrigger, 'files_or_type'> {
  files_or_type: string
}

export interface HotkeyForm {
  /** The modifiers. */
  shortcuts: string[]
  key?: string
}

/** All four panes have their part, whatever the type: what was typed in one outlasts a look at another. */
export interface TaskForm {
  taskId: string
  name: string
  robotInfoList: TaskRobotEntry[]
  taskType: TaskType
  exceptional: ExceptionalMode
  retryNum?: number
  taskEnable: boolean
  queueEnable: boolean
  timeoutEnable: boolean
  timeout?: number
  schedule: ScheduleForm
  file: FileForm
  mail: MailTrigger
  hotkey: HotkeyForm
}

export const MAIL_RULE_TEXTS = ['sender_text', 'receiver_text', 'theme_text', 'content_text'] as const

export const emptyTaskForm = (): TaskForm => ({
  taskId: '',
  name: '',
  robotInfoList: [],
  taskType: 'manual',
  exceptional: 'stop',
  taskEnable: true,
  queueEnable: false,
  timeoutEnable: false,
  timeout: 0,
  schedule: {
    frequency_flag: 'regular',
    cron_expression: '',
    minutes: 1,
    hours: 1,
    weeks: [],
    months: 1,
    end_time_checked: false,
    end_time: '',
  },
  file: { directory: '', relative_sub_path: false, events: [], files_or_type: '' },
  mail: {
    user_mail: '',
    user_authorization: '',
    mail_flag: '163',
    interval_time: 1,
    condition: '',
    sender_text: '',
    receiver_text: '',
    theme_text: '',
    content_text: '',
    attachment: false,
    custom_mail_server: '',
    custom_mail_port: '',
  },
  hotkey: { shortcuts: [] },
})

/** Empty where the text can't be read: the rest of the task can be edited all the same. */
function settingsIn(taskJson: string): Record<string, unknown> {
  const settings = parseJson(taskJson)
  return isPlainObject(settings) ? settings : {}
}

/** Other programs may have stored a single value where a list belongs. */
const listOf = <Entry>(stored: Entry[] = []): Entry[] => [stored].flat()

/** The part of the form that the stored trigger fills. */
export function storedPane({ taskType, taskJson }: StoredTask): Partial<TaskForm> {
  const settings: TriggerSettings = dropNulls(settingsIn(taskJson))
  const { schedule, file, mail } = emptyTaskForm()
  const shortcuts = listOf(settings.shortcuts)
  const key = shortcuts.at(-1)
  const panes: Record<TaskType, Partial<TaskForm>> = {
    manual: {},
    schedule: {
      schedule: {
        ...schedule,
        ...settings,
        weeks: listOf(settings.weeks),
        months: listOf(settings.months)[0] ?? schedule.months,
        end_time_checked: !!settings.end_time,
      },
    },
    file: {
      file: {
        ...file,
        ...settings,
        events: listOf(settings.events),
        files_or_type: listOf(settings.files_or_type).filter(isString).join(','),
      },
    },
    mail: { mail: { ...mail, ...settings } },
    hotKey: { hotkey: { key, shortcuts: shortcuts.filter((modifier) => modifier !== key) } },
  }
  return panes[taskType]
}

export const formOf = (task: StoredTask): TaskForm => ({
  ...emptyTaskForm(),
  ...pick(task, ['taskId', 'name', 'taskType', 'exceptional']),
  robotInfoList: task.robotInfoVoList ?? [],
  retryNum: task.retryNum || undefined,
  taskEnable: !!task.enable,
  queueEnable: !!task.queueEnable,
  timeoutEnable: !!task.timeout,
  timeout: task.timeout || 0,
  ...storedPane(task),
})

export const fileTypesOf = ({ files_or_type }: FileForm) => compact(files_or_type.split(/[,，、]/))

function mailSettings(mail: MailTrigger): TriggerSettings {
  const mail_flag = mailFlagOf(mail.mail_flag)
  return {
    mail_flag,
    ...pick(mail, [
      'interval_time',
      'attachment',
      ...MAIL_RULE_TEXTS,
      'condition',
      'user_mail',
      'user_authorization',
    ]),
    ...(mail_flag === 'advance' && pick(mail, ['custom_mail_server', 'custom_mail_port'])),
  }
}

/** Nothing for a type without settings in the form. */
function settingsOf({ taskType, schedule, file, mail, hotkey }: TaskForm): TriggerSettings | undefined {
  switch (taskType) {
    case 'schedule':
      return { ...scheduleOf(schedule), ...(schedule.end_time_checked && { end_time: schedule.end_time }) }
    case 'file':
      return { ...pick(file, ['directory', 'relative_sub_path', 'events']), files_or_type: fileTypesOf(file) }
    case 'mail':
      return mailSettings(mail)
    case 'hotKey':
      return { shortcuts: uniq(compact([...hotkey.shortcuts, hotkey.key])) }
    default:
      return undefined
  }
}

/** All that the panes show, of whatever type. */
const shownSettings = () => {
  const { schedule, file, mail } = emptyTaskForm()
  return ['time_expression', 'shortcuts', ...Object.keys({ ...schedule, ...file, ...mail })]
}

/** What another program has stored, and the form doesn't show, goes back as it came. */
function taskJsonOf(form: TaskForm, stored?: StoredTask | null): string {
  const settings = settingsOf(form)
  if (stored?.taskType !== form.taskType) return JSON.stringify(settings ?? {})
  if (!settings) return stored.taskJson || '{}'
  return JSON.stringify({ ...settings, ...omit(settingsIn(stored.taskJson), shownSettings()) })
}

export const buildTaskRecord = (form: TaskForm, stored?: StoredTask | null): TriggerTask => ({
  ...pick(form, ['taskId', 'name', 'robotInfoList']),
  taskJson: taskJsonOf(form, stored),
  ...pick(form, ['taskType', 'exceptional']),
  // A manual task has no control that could enable it again.
  enable: form.taskEnable || form.taskType === 'manual' ? 1 : 0,
  timeout: form.timeoutEnable ? (form.timeout ?? 0) : 0,
  queueEnable: form.queueEnable ? 1 : 0,
  retryNum: form.retryNum ?? 0,
})
