import type { StoredTask, TriggerTask } from '@/api/console/tasks'
import type {
  FileTrigger,
  HotkeyTrigger,
  MailTrigger,
  TaskType,
  TriggerSettings,
} from '@/api/engine/triggers'
import { removeNullFields } from '@/foundation/helpers/remove-null-fields'
import { parseJson } from '@/foundation/helpers/parse-json'
import { compact, isPlainObject, isString, omit, pickBy, uniq } from 'es-toolkit'
import { getTriggerMailService } from '../mail/mail-services'
import { toSchedule, type ScheduleForm } from '../triggers/schedule'

export interface FileForm extends Omit<Required<FileTrigger>, 'files_or_type'> {
  files_or_type: string
}

/**
 * The form for a hotkey that starts a task. `shortcuts` contains only the modifier keys, such as "ctrl".
 * `key` is the key that is pressed last.
 */
export interface HotkeyForm extends Required<HotkeyTrigger> {
  key?: string
}

/**
 * The form values for each kind of trigger. All of them exist at the same time, so that the user can switch
 * between the kinds without losing any input.
 */
export interface TriggerForms {
  schedule: ScheduleForm
  file: FileForm
  mail: Required<MailTrigger>
  hotkey: HotkeyForm
}

export const MAIL_RULE_TEXTS = ['sender_text', 'receiver_text', 'theme_text', 'content_text'] as const

/**
 * Returns the default values for the forms of all triggers. Fields that are missing here are not read from
 * stored tasks. The fields are also saved in this order.
 */
export const createEmptyTriggerForms = (): TriggerForms => ({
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

/**
 * Parses the stored settings of a trigger. Returns an empty object if the text is invalid, so that the user
 * can still edit the rest of the task.
 */
function parseSettings(taskJson?: string): Record<string, unknown> {
  const settings = parseJson(taskJson)
  return isPlainObject(settings) ? settings : {}
}

/** Converts a stored value to a list, because another program may have stored a single value instead. */
const toList = <Entry>(stored: Entry[] = []): Entry[] => [stored].flat()

/**
 * Returns the form values for the trigger of a stored task. If a field isn't stored, its value is taken from
 * the second parameter.
 */
export function createTriggerForm(
  { taskType = 'manual', taskJson }: StoredTask,
  { schedule, file, mail }: TriggerForms = createEmptyTriggerForms(),
): Partial<TriggerForms> {
  const settings: TriggerSettings = removeNullFields(parseSettings(taskJson))
  const pickFieldsOf = (pane: object) => pickBy(settings, (_value, name) => name in pane)
  const shortcuts = toList(settings.shortcuts)
  const key = shortcuts.at(-1)
  const panes: Record<TaskType, Partial<TriggerForms>> = {
    manual: {},
    schedule: {
      schedule: {
        ...schedule,
        // If the stored schedule contains hours but no minutes, the task starts on the full hour.
        ...(settings.hours !== undefined && { minutes: 0 }),
        ...pickFieldsOf(schedule),
        weeks: toList(settings.weeks ?? schedule.weeks).map(Number),
        months: toList(settings.months)[0] ?? schedule.months,
        end_time_checked: !!settings.end_time || schedule.end_time_checked,
      },
    },
    file: {
      file: {
        ...file,
        ...pickFieldsOf(file),
        events: toList(settings.events ?? file.events),
        files_or_type: [settings.files_or_type ?? file.files_or_type].flat().filter(isString).join(','),
      },
    },
    mail: { mail: { ...mail, ...pickFieldsOf(mail) } },
    hotKey: { hotkey: { key, shortcuts: shortcuts.filter((modifier) => modifier !== key) } },
  }
  return panes[taskType]
}

export const parseFileTypes = ({ files_or_type }: FileForm) => compact(files_or_type.split(/[,，、]/))

function mailSettings({ custom_mail_server, custom_mail_port, ...mail }: MailTrigger): MailTrigger {
  const mail_flag = getTriggerMailService(mail.mail_flag)
  return { ...mail, mail_flag, ...(mail_flag === 'advance' && { custom_mail_server, custom_mail_port }) }
}

/** For each kind of trigger, a function that converts the form values to the settings that are saved. */
const settingsToSave: Record<TaskType, (panes: TriggerForms) => TriggerSettings | undefined> = {
  manual: () => undefined,
  schedule: ({ schedule }) => ({
    ...toSchedule(schedule),
    ...(schedule.end_time_checked && { end_time: schedule.end_time }),
  }),
  file: ({ file }) => ({ ...file, files_or_type: parseFileTypes(file) }),
  mail: ({ mail }) => mailSettings(mail),
  hotKey: ({ hotkey }) =>
    ({ shortcuts: uniq(compact([...hotkey.shortcuts, hotkey.key])) }) satisfies Required<HotkeyTrigger>,
}

/**
 * Returns the settings of the trigger as JSON text. Other programs may have stored additional settings, which
 * the form doesn't contain. These are kept unchanged.
 */
export function stringifyTriggerSettings(
  { taskType, ...panes }: TriggerForms & Pick<TriggerTask, 'taskType'>,
  stored?: StoredTask | null,
): string {
  // `settings` is undefined for tasks that the user starts. It is also undefined if the remote server is
  // newer than this client, and has stored a kind of trigger that the client doesn't know.
  const settings = settingsToSave[taskType]?.(panes)
  if (stored?.taskType !== taskType) return JSON.stringify(settings ?? {})
  if (!settings) return stored.taskJson || '{}'
  const formFields = Object.values(createEmptyTriggerForms()).flatMap((pane) => Object.keys(pane))
  return JSON.stringify({ ...settings, ...omit(parseSettings(stored.taskJson), formFields) })
}
