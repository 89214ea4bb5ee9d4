/*
 * Guards the consistency of the atom catalogue, whose parts refer to each other by plain strings
 * that the type checker cannot follow. The tests go through the actions with their own and the
 * common fields, and collect offending entries into a list that has to be empty, so a failure
 * names the culprits.
 */
import { expect, test } from 'vitest'
import type { AtomDefinition } from '../../console/design/atom-catalogue'
import { catalogue } from './catalogue'

const actions = [...catalogue.atoms.values()]
/**
 * The common fields are included, so a field that reuses one of their keys shows up as a
 * duplicate.
 */
const getFields = (action: AtomDefinition) => [
  ...action.inputList,
  ...action.outputList,
  ...catalogue.commonFields,
]
/**
 * Takes what stands between `@{` and the next colon or brace, and splits alternatives:
 * `@{file||folder:Path}` gives `file` and `folder`.
 */
const getKeysInDescription = (description: string) =>
  [...description.matchAll(/@\{([^:}]+)/g)].flatMap(([, keys]) => keys!.split('||'))

test('the description and the conditions of an action refer only to existing fields of this action', () => {
  const invalidKeys = actions.flatMap((action) => {
    const keys = getFields(action).map(({ key }) => key)
    const conditions = getFields(action).flatMap(({ dynamics = [] }) =>
      dynamics.map(({ expression }) => expression),
    )
    // A condition without `$this.` gives an empty key, which no field has, so it is reported as
    // well. Of several references in one condition, only the first is checked.
    const usedKeys = [
      ...Object.values(action.comment).flatMap(getKeysInDescription),
      ...conditions.map((expression) => /\$this\.(\w+)/.exec(expression)?.[1] ?? ''),
    ]
    // Keeps each repeat after the first: of a, b, a, the last is reported.
    const duplicateKeys = keys.filter((key, index) => keys.indexOf(key) !== index)
    return [...usedKeys.filter((key) => !keys.includes(key)), ...duplicateKeys].map(
      (key) => `${action.key} ${key}`,
    )
  })
  expect(invalidKeys).toEqual([])
})

test('the Chinese and the English description of an action contain the same parameters', () => {
  for (const { key, comment } of actions) {
    // Sorted, because the two languages may need the parameters in a different order.
    expect(getKeysInDescription(comment['en-US']).sort(), key).toEqual(
      getKeysInDescription(comment['zh-CN']).sort(),
    )
  }
  // Returning undefined drops the property, so the Chinese texts are gone before the search for
  // Chinese characters.
  const english = JSON.stringify([actions, catalogue.types], (name, value) =>
    name === 'zh-CN' ? undefined : value,
  )
  expect(english.match(/\p{Script=Han}+/gu)).toBeNull()
})

test('every parameter of an action has a data type that the catalogue defines', () => {
  const definedTypes = catalogue.types.map(({ key }) => key)
  expect(actions.flatMap(getFields).filter(({ types }) => !definedTypes.includes(types))).toEqual([])
})

test('each kind of input control is used by at least one action in the catalogue', () => {
  // A combined type such as `INPUT_PYTHON` counts for both of its parts.
  const kinds = actions
    .flatMap(getFields)
    .flatMap(({ formType }) => [...formType.type.split('_'), formType.params?.use])
  const controls = `PYTHON INPUT DATETIME COLOR FILE TEXTAREAMODAL VARIABLE REMOTEFOLDERS PICK ELEMENT CV BATCH GRID SLIDER
    CHECKBOX CHECKBOXGROUP RADIO SELECT SWITCH KEYBOARD FONTSIZENUMBER MODALBUTTON DEFAULTDATEPICKER RANGEDATEPICKER
    OPTIONSLIST DEFAULTPASSWORD PROCESSPARAM FACTORELEMENT CONTENTPASTE MOUSEPOSITION SCRIPTPARAMS AIWORKFLOW REMOTEPARAMS`
  // Works in one direction: a listed control that no action uses fails, but a kind missing from
  // this list does not.
  expect(controls.split(/\s+/).filter((kind) => !kinds.includes(kind))).toEqual([])
})
