import { type Bilingual, t } from '../../base/language'
import type { AtomDefinition, Field } from '../../console/design/atom-catalogue'

const ATOM_VERSION = '1.0.0'

interface Details extends Partial<Field> {
  /** Displays this parameter only if the parameter with the given key has one of the given values. */
  when?: [key: string, ...values: (string | boolean)[]]
  params?: Record<string, unknown>
}

type Choices = Record<string, string | Bilingual>

export function control(type: string, key: string, title: Bilingual, details: Details = {}): Field {
  const { when, params, ...rest } = details
  const field = { key, title, types: 'Str', formType: { type, params }, default: '', ...rest }
  if (!when) return field
  const [source, ...values] = when
  const expression = `return ${JSON.stringify(values)}.includes($this.${source}.value)`
  return { ...field, dynamics: [{ key: `$this.${key}.show`, expression }] }
}

/**
 * Defines a parameter of an action. It accepts text, variables or a Python expression, and must not be empty,
 * unless `details` says otherwise.
 */
export const text = (key: string, title: Bilingual, details?: Details): Field =>
  control('INPUT_VARIABLE_PYTHON', key, title, { required: true, ...details })

export const optional = (key: string, title: Bilingual, details?: Details): Field =>
  text(key, title, { required: false, ...details })

export const number = (key: string, title: Bilingual, defaultValue: number, details?: Details): Field =>
  text(key, title, { types: 'Float', default: String(defaultValue), ...details })

export const path = (key: string, title: Bilingual, kind: 'file' | 'files' | 'folder', details?: Details) =>
  control('INPUT_VARIABLE_PYTHON_FILE', key, title, {
    types: kind === 'folder' ? 'DIRPATH' : 'PATH',
    required: true,
    params: { file_type: kind, filters: [] },
    ...details,
  })

const choice = (type: string) => (key: string, title: Bilingual, choices: Choices, details?: Details) => {
  const options = Object.entries(choices).map(([value, label]) => ({ label, value }))
  return control(type, key, title, { options, default: options[0]?.value, ...details })
}

/**
 * Both functions define a parameter for which the user selects one of several options. The first option is
 * the default.
 */
export const select = choice('SELECT')
export const radio = choice('RADIO')

export const checkboxes = (key: string, title: Bilingual, choices: Choices, details?: Details): Field =>
  choice('CHECKBOXGROUP')(key, title, choices, { types: 'List', default: [], ...details })

export const checkbox = (key: string, title: Bilingual, details?: Details) =>
  control('CHECKBOX', key, title, { types: 'Bool', default: false, ...details })

export const toggle = (key: string, title: Bilingual, isOn: boolean, details?: Details): Field =>
  control('SWITCH', key, title, {
    types: 'Bool',
    default: isOn,
    options: [
      { label: t('是', 'Yes'), value: true },
      { label: t('否', 'No'), value: false },
    ],
    ...details,
  })

export const pick = (key: string, title: Bilingual, use: string, types: string) =>
  control('PICK', key, title, { types, required: true, params: { use } })

/**
 * Defines a result of an action. The editor proposes a name for the variable that will contain the result.
 * This name begins with `key`.
 */
export const result = (key: string, title: Bilingual, types = 'Str') =>
  control('RESULT', key, title, { types })

interface AtomDetails {
  icon: string
  row: Bilingual
  help: Bilingual
  inputs?: Field[]
  outputs?: Field[]
}

export function atom(key: string, title: Bilingual, details: AtomDetails): AtomDefinition {
  const { icon, row, help, inputs = [], outputs = [] } = details
  const texts = { comment: row, helpManual: help }
  return { key, version: ATOM_VERSION, title, icon, ...texts, inputList: inputs, outputList: outputs }
}

/**
 * Defines a kind of action that controls the flow, such as If. Such actions have no settings for waiting
 * times and errors.
 */
export const blockAtom: typeof atom = (...parts) => ({ ...atom(...parts), noAdvanced: true })

/**
 * Adds a sentence to the help text of a kind of action. It says that only the real engine can run this
 * action, because the sandbox can't.
 */
export const realEngineOnly = ({ helpManual, ...definition }: AtomDefinition): AtomDefinition => ({
  ...definition,
  helpManual: t(
    `${helpManual['zh-CN']}运行需要真实引擎。`,
    `${helpManual['en-US']} Running it takes the real engine.`,
  ),
})
