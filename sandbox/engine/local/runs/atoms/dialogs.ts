import dayjs from 'dayjs'
import { evaluate } from '../interpreter/evaluate'
import type { AtomTable, Step } from '../interpreter/step'
import { asDictionary, asList, asText } from '../interpreter/values'

/** Under this name a form of one control hands back its value. */
const ANSWER = 'answer'

async function texts(step: Step, ...keys: string[]): Promise<Record<string, string>> {
  const entries = []
  for (const key of keys) entries.push([key, await step.text(key)])
  return Object.fromEntries(entries)
}

async function optionsOf(step: Step, stored: unknown) {
  const options = []
  for (const { rId, value } of asList(stored ?? '').map(asDictionary)) {
    options.push({ rId, value: asText(await evaluate(step.scope, value)) })
  }
  return options
}

/** Default times are stored in full; a picker reads only its own format. */
const inFormat = (format: unknown) => (time: unknown) =>
  time ? dayjs(asText(time)).format(asText(format)) : ''

async function showForm(step: Step, option: object): Promise<Record<string, unknown>> {
  const form = { key: step.node.key, ...option }
  return asDictionary(await step.host.ask({ name: 'userform', option: form, ...step.scope.place }))
}

/** Nothing, when the user cancels. */
async function askOne(step: Step, option: object): Promise<unknown> {
  return (await showForm(step, { ...option, outputkey: ANSWER }))[ANSWER] ?? null
}

/** The form window takes each setting as a plain value. */
async function resolvedControl(step: Step, control: Record<string, unknown>) {
  const settings: Record<string, { value: unknown; default: unknown }> = {}
  for (const key of asList(control.configKeys).map(asText)) {
    const setting = asDictionary(control[key] ?? '')
    let { value } = setting
    if (key === 'options') value = await optionsOf(step, value)
    else if (setting.rpa === 'special') value = asText(await evaluate(step.scope, value))
    settings[key] = { value, default: setting.default }
  }
  const { format, defaultValue } = settings
  if (format && defaultValue) defaultValue.value = inFormat(format.value)(defaultValue.value)
  return { kind: asText(control.dialogFormType), settings }
}

async function showCustomForm(step: Step): Promise<void> {
  const stored = asDictionary(step.stored('design_interface') ?? '')
  const design = stored.rpa === 'special' ? asDictionary(stored.value) : stored
  const controls = []
  for (const control of asList(design.formList ?? '')) {
    controls.push(await resolvedControl(step, asDictionary(control)))
  }
  const formList = controls.map(({ kind, settings }) => ({
    dialogFormType: kind,
    configKeys: Object.keys(settings),
    ...settings,
  }))
  const answer = await showForm(step, {
    box_title: await step.text('box_title'),
    design_interface: JSON.stringify({ mode: 'window', buttonType: design.buttonType, formList }),
  })
  // The window leaves out what was left empty, and everything when it is cancelled.
  const fields = controls.flatMap(({ kind, settings: { bind } }) => {
    if (!bind) return []
    const name = asText(bind.value)
    if (kind === 'PASSWORD') step.host.secrets.add(asText(answer[name]))
    return [[name, answer[name] ?? (['CHECKBOX_GROUP', 'MULTI_SELECT'].includes(kind) ? [] : '')]]
  })
  step.set('form', { result_button: answer.result_button ?? 'cancel', ...Object.fromEntries(fields) })
}

export const dialogAtoms: AtomTable = {
  'Dialog.custom_box': { act: showCustomForm },
  'Dialog.message_box': {
    async act(step) {
      const form = await texts(step, 'box_title', 'message_type', 'message_content', 'button_type')
      step.set('button', (await askOne(step, form)) ?? 'cancel')
    },
  },
  'Dialog.input_box': {
    async act(step) {
      const form = await texts(step, 'box_title', 'input_type', 'input_title')
      const isPassword = form.input_type !== 'text'
      const usual = await step.text(isPassword ? 'default_input_pwd' : 'default_input_text')
      const answer = await askOne(step, { ...form, default_input: usual })
      if (isPassword) step.host.secrets.add(asText(answer))
      step.set('answer', answer)
    },
  },
  'Dialog.select_box': {
    async act(step) {
      const form = await texts(step, 'box_title', 'select_type', 'options_title')
      step.set(
        'choice',
        await askOne(step, { ...form, options: await optionsOf(step, step.stored('options')) }),
      )
    },
  },
  'Dialog.select_time_box': {
    async act(step) {
      const form = await texts(step, 'box_title', 'time_type', 'time_format', 'input_title')
      const formatted = inFormat(form.time_format)
      const defaults = {
        default_time: formatted(await step.value('default_time')),
        default_time_range: asList(await step.value('default_time_range')).map(formatted),
      }
      step.set('chosen_time', await askOne(step, { ...form, ...defaults }))
    },
  },
  'Dialog.select_file_box': {
    async act(step) {
      const isFile = step.stored('open_type') === 'file'
      const title = isFile ? 'box_title_file' : 'box_title_folder'
      const form = await texts(step, title, 'open_type', 'select_title', 'file_type', 'default_path')
      const several = isFile && step.stored('multiple_choice') === true
      step.set('chosen_path', await askOne(step, { ...form, multiple_choice: several }))
    },
  },
  'ChatAI.chat': {
    async act(step) {
      const params = { ...(await texts(step, 'title', 'max_turns', 'file_path')), is_save: '1' }
      step.set('chat', asList(await step.host.ask({ name: 'multichat', params, ...step.scope.place })))
    },
  },
}
