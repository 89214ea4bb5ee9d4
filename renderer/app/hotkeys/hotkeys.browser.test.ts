import { hotkeys, shortcutPrompts } from '@/ui'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { effectScope, nextTick } from 'vue'
import { useUserSetting } from '../settings/user-setting'
import type { UserSetting } from '../settings/user-setting-format'
import { bindHotkey } from './register-hotkeys'
import { describeShortcutConflicts, getCurrentShortcuts } from './shortcut-table'

test.each([
  ['a free key', 'F6', ''],
  ['its own key', 'F5', ''],
  ['a prompt of the capture field', shortcutPrompts.idle, ''],
  ['a key of the menu', 'Ctrl + c', 'Ctrl+C'],
  ['a reserved key under the name that the capture field gives it', 'Shift + Escape', 'shift+esc'],
  ['the plus key', 'Ctrl + +', ''],
  ['a reserved key with its modifiers in the order of the capture field', 'Shift + Ctrl + Z', 'ctrl+shift+z'],
  ['the key of another command', 'F8', 'Debugging next'],
])('the conflicts of %s', (_, text, named) => {
  const table = getCurrentShortcuts({ run: { text, value: text } })
  const conflicts = describeShortcutConflicts(table.run, Object.values(table))
  if (named) expect(conflicts).toContain(named)
  else expect(conflicts).toBe('')
})

test.each([
  ['Shift + Ctrl + !', { key: '!', code: 'Digit1', ctrlKey: true, shiftKey: true }, 1],
  ['Ctrl + +', { key: '+', code: 'NumpadAdd', ctrlKey: true }, 1],
  ['Ctrl + ,', { key: ',', code: 'Comma', ctrlKey: true }, 1],
  ['Pause', { key: 'Pause', code: 'Pause' }, 1],
  ['Pause', { key: 'p', code: 'KeyP' }, 0],
  ['Ctrl + S', { key: 'ы', code: 'KeyS', ctrlKey: true }, 1],
  ['F5', { key: 'F5', code: 'F5', shiftKey: true }, 0],
])('the recorded %s and the press %o', (text, press, times) => {
  setActivePinia(createPinia())
  const settings = useUserSetting()
  settings.userSetting = { ...settings.userSetting, shortcutConfig: { run: { text, value: text } } }
  const run = vi.fn()
  const scope = effectScope()
  scope.run(() => bindHotkey('run', run))
  for (const type of ['keydown', 'keyup']) {
    document.body.dispatchEvent(new KeyboardEvent(type, { ...press, bubbles: true }))
  }
  scope.stop()
  expect(run).toHaveBeenCalledTimes(times)
})

test('a command follows its keys through the settings, and ends with its scope', async () => {
  setActivePinia(createPinia())
  const settings = useUserSetting()
  const stop = vi.fn()
  const scope = effectScope()
  scope.run(() => bindHotkey('stopRun', stop))

  async function choose(stopRun: UserSetting['shortcutConfig'][string]): Promise<void> {
    settings.userSetting = { ...settings.userSetting, shortcutConfig: { stopRun } }
    await nextTick()
  }

  await userEvent.keyboard('{Shift>}{F5}{/Shift}')
  expect(stop).toHaveBeenCalledTimes(1)

  await choose({ value: 'Shift,Ctrl,X', text: 'Shift + Ctrl + X' })
  expect(hotkeys.getAllKeyCodes()).toHaveLength(1)
  await userEvent.keyboard('{Control>}{Shift>}x{/Shift}{/Control}')
  expect(stop).toHaveBeenCalledTimes(2)

  await choose({ value: 'Shift,Ctrl,X', text: shortcutPrompts.idle })
  expect(hotkeys.getAllKeyCodes()).toEqual([])

  await choose({ value: 'F6', text: 'F6' })
  scope.stop()
  expect(hotkeys.getAllKeyCodes()).toEqual([])
})
