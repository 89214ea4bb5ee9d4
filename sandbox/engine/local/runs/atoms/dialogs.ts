import dayjs from 'dayjs'
import { evaluateParameter } from '../interpreter/evaluate'
import type { AtomTable, Step } from '../interpreter/step'
import { asDictionary, asList, asText } from '../interpreter/values'

/** If a form has only one field, the form window returns the user's input under this name. */
const ANSWER = 'answer'

async function texts(step: Step, ...keys: string[]): Promise<Record<string, string>> {
  const entries = []
  for (const key of keys) entries.push([key, await step.text(key)])
  return Object.fromEntries(entries)
}

async function optionsOf(step: Step, stored: unknown) {
  const options = []
  for (const { rId, value } of asList(stored ?? '').map(asDictionary)) {
    options.push({ rId, value: asText(await evaluateParameter(step.scope, value)) })
  }
  return options
}

/**
 * Returns a function that converts the default value of a time field to the format of this field. Default
 * values are stored with a date and a time of day, even if the field only shows one of them.
 */
const createTimeFormatter = (format: unknown) => (time: unknown) =>
  time ? dayjs(asText(time)).format(asText(format)) : ''

async function showForm(step: Step, option: object): Promise<Record<string, unknown>> {
  const form = { key: step.node.key, ...option }
  return asDictionary(await step.host.ask({ name: 'userform', option: form, ...step.scope.place }))
}

/**
 * Shows a form with a single field, and returns the user's input. Returns null if the user cancels the form.
 */
async function askWithOneControl(step: Step, option: object): Promise<unknown> {
  return (await showForm(step, { ...option, outputkey: ANSWER }))[ANSWER] ?? null
}

/**
 * The settings of a form field can contain variables of the flow. Replaces them by their values, because the
 * form window doesn't know the variables.
 */
async function resolveControl(step: Step, control: Record<string, unknown>) {
  const settings: Record<string, { value: unknown; default: unknown }> = {}
  for (const key of asList(control.configKeys).map(asText)) {
    const setting = asDictionary(control[key] ?? '')
    let { value } = setting
    if (key === 'options') value = await optionsOf(step, value)
    else if (setting.rpa === 'special') value = asText(await evaluateParameter(step.scope, value))
    settings[key] = { value, default: setting.default }
  }
  const { format, defaultValue } = settings
  if (format && defaultValue) defaultValue.value = createTimeFormatter(format.value)(defaultValue.value)
  return { kind: asText(control.dialogFormType), settings }
}

async function showCustomForm(step: Step): Promise<void> {
  const stored = asDictionary(step.stored('design_interface') ?? '')
  const design = stored.rpa === 'special' ? asDictionary(stored.value) : stored
  const controls = []
  for (const control of asList(design.formList ?? '')) {
    controls.push(await resolveControl(step, asDictionary(control)))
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
  // If the user leaves a field empty or cancels the form, the form window returns no value for this field.
  // Add an empty value, so that the robot can always use the field.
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
      step.set('button', (await askWithOneControl(step, form)) ?? 'cancel')
    },
  },
  'Dialog.input_box': {
    async act(step) {
      const form = await texts(step, 'box_title', 'input_type', 'input_title')
      const isPassword = form.input_type !== 'text'
      const defaultInput = await step.text(isPassword ? 'default_input_pwd' : 'default_input_text')
      const answer = await askWithOneControl(step, { ...form, default_input: defaultInput })
      if (isPassword) step.host.secrets.add(asText(answer))
      step.set('answer', answer)
    },
  },
  'Dialog.select_box': {
    async act(step) {
      const form = await texts(step, 'box_title', 'select_type', 'options_title')
      step.set(
        'choice',
        await askWithOneControl(step, { ...form, options: await optionsOf(step, step.stored('options')) }),
      )
    },
  },
  'Dialog.select_time_box': {
    async act(step) {
      const form = await texts(step, 'box_title', 'time_type', 'time_format', 'input_title')
      const formatted = createTimeFormatter(form.time_format)
      const defaults = {
        default_time: formatted(await step.value('default_time')),
        default_time_range: asList(await step.value('default_time_range')).map(formatted),
      }
      step.set('chosen_time', await askWithOneControl(step, { ...form, ...defaults }))
    },
  },
  'Dialog.select_file_box': {
    async act(step) {
      const isFile = step.stored('open_type') === 'file'
      const title = isFile ? 'box_title_file' : 'box_title_folder'
      const form = await texts(step, title, 'open_type', 'select_title', 'file_type', 'default_path')
      const several = isFile && step.stored('multiple_choice') === true
      step.set('chosen_path', await askWithOneControl(step, { ...form, multiple_choice: several }))
    },
  },
  'ChatAI.chat': {
    async act(step) {
      const params = { ...(await texts(step, 'title', 'max_turns', 'file_path')), is_save: '1' }
      step.set('chat', asList(await step.host.ask({ name: 'multichat', params, ...step.scope.place })))
    },
  },
}
