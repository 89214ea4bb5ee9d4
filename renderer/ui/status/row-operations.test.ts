import { afterEach, expect, it } from 'vitest'
import { h } from 'vue'
import { isEditorRunWithoutDebugger, isOperationDisabled } from './row-operations'

afterEach(() => void (isEditorRunWithoutDebugger.value = false))

it.each([
  { key: 'edit', row: {}, running: false, disabled: false },
  { key: 'edit', row: { editEnable: null }, running: false, disabled: false },
  { key: 'edit', row: { editEnable: 1 }, running: false, disabled: false },
  { key: 'edit', row: { editEnable: 0 }, running: false, disabled: true },
  { key: 'delete', row: { editEnable: 0 }, running: false, disabled: false },
  { key: 'edit', row: { editEnable: 1 }, running: true, disabled: true },
  { key: 'run', row: {}, running: true, disabled: true },
  { key: 'delete', row: {}, running: true, disabled: false },
])(
  'isOperationDisabled returns $disabled for the operation $key in row $row (run in the editor: $running)',
  ({ key, row, running, disabled }) => {
    isEditorRunWithoutDebugger.value = running
    const operation = { key, text: key, icon: h('i'), clickFn() {} }
    expect(isOperationDisabled(operation, row)).toBe(disabled)
    expect(isOperationDisabled({ ...operation, disableFn: () => true }, row)).toBe(true)
  },
)
