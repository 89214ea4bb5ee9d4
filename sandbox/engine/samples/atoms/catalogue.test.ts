import { expect, test } from 'vitest'
import type { AtomDefinition } from '../../console/design/atom-catalogue'
import { catalogue } from './catalogue'

const atoms = [...catalogue.atoms.values()]
const fieldsOf = (atom: AtomDefinition) => [...atom.inputList, ...atom.outputList, ...catalogue.commonFields]
const keysIn = (sentence: string) =>
  [...sentence.matchAll(/@\{([^:}]+)/g)].flatMap(([, keys]) => keys!.split('||'))

test('sentences and conditions name only fields of their atom, and no key stands twice', () => {
  const faults = atoms.flatMap((atom) => {
    const keys = fieldsOf(atom).map(({ key }) => key)
    const conditions = fieldsOf(atom).flatMap(({ dynamics = [] }) =>
      dynamics.map(({ expression }) => expression),
    )
    const named = [
      ...Object.values(atom.comment).flatMap(keysIn),
      ...conditions.map((expression) => /\$this\.(\w+)/.exec(expression)?.[1] ?? ''),
    ]
    const twice = keys.filter((key, index) => keys.indexOf(key) !== index)
    return [...named.filter((key) => !keys.includes(key)), ...twice].map((key) => `${atom.key} ${key}`)
  })
  expect(faults).toEqual([])
})

test('both languages show the same values in a row, and the English is English', () => {
  for (const { key, comment } of atoms) {
    expect(keysIn(comment['en-US']).sort(), key).toEqual(keysIn(comment['zh-CN']).sort())
  }
  const english = JSON.stringify([atoms, catalogue.types], (name, value) =>
    name === 'zh-CN' ? undefined : value,
  )
  expect(english.match(/\p{Script=Han}+/gu)).toBeNull()
})

test('every field has a type of the type table', () => {
  const known = catalogue.types.map(({ key }) => key)
  expect(atoms.flatMap(fieldsOf).filter(({ types }) => !known.includes(types))).toEqual([])
})

test('each control of the atom form stands in some atom', () => {
  const kinds = atoms
    .flatMap(fieldsOf)
    .flatMap(({ formType }) => [...formType.type.split('_'), formType.params?.use])
  const controls = `PYTHON INPUT DATETIME COLOR FILE TEXTAREAMODAL VARIABLE REMOTEFOLDERS PICK ELEMENT CV BATCH GRID SLIDER
    CHECKBOX CHECKBOXGROUP RADIO SELECT SWITCH KEYBOARD FONTSIZENUMBER MODALBUTTON DEFAULTDATEPICKER RANGEDATEPICKER
    OPTIONSLIST DEFAULTPASSWORD PROCESSPARAM FACTORELEMENT CONTENTPASTE MOUSEPOSITION SCRIPTPARAMS AIWORKFLOW REMOTEPARAMS`
  expect(controls.split(/\s+/).filter((kind) => !kinds.includes(kind))).toEqual([])
})
