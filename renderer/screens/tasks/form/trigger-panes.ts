import type { StoredTask, TriggerTask } from '@/api/console/tasks'
import type {
  FileTrigger,
  HotkeyTrigger,
  MailTrigger,
  TaskType,
  TriggerSettings,
} from '@/api/engine/triggers'
import { dropNulls } from '@/foundation/helpers/drop-nulls'
import { parseJson } from '@/foundation/helpers/parse-json'
import { compact, isPlainObject, isString, omit, pickBy, uniq } from 'es-toolkit'
import { mailFlagOf } from '../mail/mail-services'
import { scheduleOf, type ScheduleForm } from '../triggers/schedule'

export interface FileForm extends Omit<Required<FileTrigger>, 'files_or_type'> {
  files_or_type: string
}

/** Its `shortcuts` are the modifiers alone. */
export interface HotkeyForm extends Required<HotkeyTrigger> {
  key?: string
}

/** All four have their part of the form, whatever the type: what was typed in one outlasts a look at another. */
export interface TriggerPanes {
  schedule: ScheduleForm
  file: FileForm
  mail: Required<MailTrigger>
  hotkey: HotkeyForm
}

export const MAIL_RULE_TEXTS = ['sender_text', 'receiver_text', 'theme_text', 'content_text'] as const

/** What stands here is read from a stored task, and sent, in this order. */
export const emptyPanes = (): TriggerPanes => ({
  schedule: {
    frequency_flag: 'regular',
    time_expression: undefined,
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
    mail_flag: '163',
    interval_time: 1,
    attachment: false,
    sender_text: '',
    receiver_text: '',
    theme_text: '',
    content_text: '',
    condition: '',
    user_mail: '',
    user_authorization: '',
    custom_mail_server: '',
    custom_mail_port: '',
  },
  hotkey: { shortcuts: [] },
})

/** Empty where the text can't be read: the rest of the task can be edited all the same. */
function settingsIn(taskJson?: string): Record<string, unknown> {
  const settings = parseJson(taskJson)
  return isPlainObject(settings) ? settings : {}
}

/** Other programs may have stored a single value where a list belongs. */
const listOf = <Entry>(stored: Entry[] = []): Entry[] => [stored].flat()

/** The pane that the stored trigger fills. What isn't stored stays as it stands in `panes`. */
export function storedPane(
  { taskType = 'manual', taskJson }: StoredTask,
  { schedule, file, mail }: TriggerPanes = emptyPanes(),
): Partial<TriggerPanes> {
  const settings: TriggerSettings = dropNulls(settingsIn(taskJson))
  const shownIn = (pane: object) => pickBy(settings, (_value, name) => name in pane)
  const shortcuts = listOf(settings.shortcuts)
  const key = shortcuts.at(-1)
  const panes: Record<TaskType, Partial<TriggerPanes>> = {
    manual: {},
    schedule: {
      schedule: {
        ...schedule,
        // Hours that are stored without minutes are full hours.
        ...(settings.hours !== undefined && { minutes: 0 }),
        ...shownIn(schedule),
        weeks: listOf(settings.weeks ?? schedule.weeks).map(Number),
        months: listOf(settings.months)[0] ?? schedule.months,
        end_time_checked: !!settings.end_time || schedule.end_time_checked,
      },
    },
    file: {
      file: {
        ...file,
        ...shownIn(file),
        events: listOf(settings.events ?? file.events),
        files_or_type: [settings.files_or_type ?? file.files_or_type].flat().filter(isString).join(','),
      },
    },
    mail: { mail: { ...mail, ...shownIn(mail) } },
    hotKey: { hotkey: { key, shortcuts: shortcuts.filter((modifier) => modifier !== key) } },
  }
  return panes[taskType]
}

export const fileTypesOf = ({ files_or_type }: FileForm) => compact(files_or_type.split(/[,，、]/))

function mailSettings({ custom_mail_server, custom_mail_port, ...mail }: MailTrigger): MailTrigger {
  const mail_flag = mailFlagOf(mail.mail_flag)
  return { ...mail, mail_flag, ...(mail_flag === 'advance' && { custom_mail_server, custom_mail_port }) }
}

/** Nothing for a type without settings in the form. */
function settingsOf(taskType: TaskType, panes: TriggerPanes): TriggerSettings | undefined {
  const { schedule, file, mail, hotkey } = panes
  switch (taskType) {
    case 'schedule':
      return { ...scheduleOf(schedule), ...(schedule.end_time_checked && { end_time: schedule.end_time }) }
    case 'file':
      return { ...file, files_or_type: fileTypesOf(file) }
    case 'mail':
      return mailSettings(mail)
    case 'hotKey':
      return { shortcuts: uniq(compact([...hotkey.shortcuts, hotkey.key])) } satisfies Required<HotkeyTrigger>
    default:
      return undefined
  }
}

/** What another program has stored, and no pane shows, goes back as it came. */
export function taskJsonOf(
  { taskType, ...panes }: TriggerPanes & Pick<TriggerTask, 'taskType'>,
  stored?: StoredTask | null,
): string {
  const settings = settingsOf(taskType, panes)
  if (stored?.taskType !== taskType) return JSON.stringify(settings ?? {})
  if (!settings) return stored.taskJson || '{}'
  const shown = Object.values(emptyPanes()).flatMap((pane) => Object.keys(pane))
  return JSON.stringify({ ...settings, ...omit(settingsIn(stored.taskJson), shown) })
}
