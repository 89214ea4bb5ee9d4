/*
 * Drives the designer state directly, without mounting a component. The tests start from an empty
 * or a stored design, change it through `add`, `remove` and `selectedId`, and then check the list
 * of controls, the selection or the text to save.
 */
import { expect, test } from 'vitest'
import { stringifyDesign } from '@/automation/dialog-form/design'
import { toPlainText } from '@/automation/dialog-form/runtime-form'
import { createDialogDesignerState } from './dialog-designer-state'

test('the dialog designer inserts a new control directly after the selected control', () => {
  const { design, selectedId, selected, add, remove } = createDialogDesignerState('', 'Order')
  const names = () => design.formList.map(({ bind }) => toPlainText(bind?.value))
  add('INPUT')
  add('INPUT')
  selectedId.value = design.formList[0]?.id
  add('PASSWORD')
  expect(names()).toEqual(['input_box_1', 'password_box_1', 'input_box_2'])

  // The password box is selected here, so the selection stays. The freed name `input_box_1` isn't
  // used again: the next input box gets number 3.
  remove(0)
  add('INPUT', 0)
  expect(names()).toEqual(['input_box_3', 'password_box_1', 'input_box_2'])
  // The control added last is selected, so its removal selects the control that moves up to index
  // 0.
  remove(0)
  expect(selected.value?.dialogFormType).toBe('PASSWORD')
  selectedId.value = design.formList[1]?.id
  // Nothing follows the removed control, so the selection falls back to the last one left.
  remove(1)
  expect(selected.value?.dialogFormType).toBe('PASSWORD')
  remove(0)
  expect([selected.value, stringifyDesign(design)]).toEqual([undefined, ''])
})

test('if a dialog already has 50 controls, the dialog designer adds no further control', () => {
  const { design, add } = createDialogDesignerState('', '')
  for (let count = 0; count < 51; count++) add('TEXT_DESC')
  expect(design.formList).toHaveLength(50)
})

test("if the engine can't read the format of a dialog design, the dialog designer converts the design", () => {
  const label = { title: '标签', value: [{ type: 'other', value: 'Name' }] }
  const control = { id: '1', dialogFormType: 'INPUT', configKeys: ['label'], label }
  const stored = { title: 'Order', formList: [control] }
  const { edited, add } = createDialogDesignerState(JSON.stringify(stored), 'Order')
  // The comparison text is written after the stored controls were converted, so the conversion
  // alone doesn't count as an edit.
  expect(edited()).toBeUndefined()
  // The engine expects only the design. So a design that was stored as `{ rpa: 'special', value: design }` is
  // saved again, even if the user hasn't edited it.
  const wrapped = createDialogDesignerState(JSON.stringify({ rpa: 'special', value: stored }), 'Order')
  expect(JSON.parse(wrapped.edited() ?? '')).toEqual(stored)
  add('INPUT')
  expect(edited()).toContain('input_box_2')
})
