/*
 * Checks the keyboard shortcuts at three levels: the search for conflicts, the comparison of one
 * key event with one shortcut, and the change of a shortcut while its handler is bound. The last
 * two write the shortcut into a fresh settings store, bind a spy inside an effect scope, press
 * keys and count the calls. The scope takes the place of a Vue component: stopping it ends the
 * watcher in bindKeyCombination and so unbinds the handler.
 */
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
  ['none for an unused key', 'F6', ''],
  ['none for the current key of the same command', 'F5', ''],
  ['none if the user has chosen no key', shortcutPrompts.idle, ''],
  ['the reserved key Ctrl+C', 'Ctrl + c', 'Ctrl+C'],
  ['a reserved key that is named "Escape" instead of "esc"', 'Shift + Escape', 'shift+esc'],
  ['none for the plus key', 'Ctrl + +', ''],
  ['a reserved key whose modifiers have another order', 'Shift + Ctrl + Z', 'ctrl+shift+z'],
  ['another command with the same key', 'F8', 'Debugging next'],
])('describeShortcutConflicts returns all other uses of a keyboard shortcut: %s', (_, text, conflict) => {
  // Only "run" gets the key under test. The other commands keep their defaults, which is where the
  // "F8" conflict comes from.
  const table = getCurrentShortcuts({ run: { text, value: text } })
  const conflicts = describeShortcutConflicts(table.run, Object.values(table))
  // Every string contains the empty string, so the cases without a conflict need an exact
  // comparison.
  if (conflict) expect(conflicts).toContain(conflict)
  else expect(conflicts).toBe('')
})

// The number is the expected count of calls. For "ы" at KeyS, the Latin letter "S" is compared as
// well, so Ctrl + S matches. An additional Shift makes F5 a different combination.
test.each([
  ['Shift + Ctrl + !', { key: '!', code: 'Digit1', ctrlKey: true, shiftKey: true }, 1],
  ['Ctrl + +', { key: '+', code: 'NumpadAdd', ctrlKey: true }, 1],
  ['Ctrl + ,', { key: ',', code: 'Comma', ctrlKey: true }, 1],
  ['Pause', { key: 'Pause', code: 'Pause' }, 1],
  ['Pause', { key: 'p', code: 'KeyP' }, 0],
  ['Ctrl + S', { key: 'ы', code: 'KeyS', ctrlKey: true }, 1],
  ['F5', { key: 'F5', code: 'F5', shiftKey: true }, 0],
])(
  'if the shortcut of a command is %s, the key event %o runs the command this often: %d',
  (text, press, times) => {
    setActivePinia(createPinia())
    const settings = useUserSetting()
    settings.userSetting = { ...settings.userSetting, shortcutConfig: { run: { text, value: text } } }
    const run = vi.fn()
    const scope = effectScope()
    scope.run(() => bindHotkey('run', run))
    // The handler must run on keydown only, so a matching press counts once although both events
    // are sent.
    for (const type of ['keydown', 'keyup']) {
      document.body.dispatchEvent(new KeyboardEvent(type, { ...press, bubbles: true }))
    }
    // Stopped before the assertion, so that a failing case leaves no handler bound for the next
    // one.
    scope.stop()
    expect(run).toHaveBeenCalledTimes(times)
  },
)

test('if the user changes the shortcut of a command, the new keys run the command', async () => {
  setActivePinia(createPinia())
  const settings = useUserSetting()
  const stop = vi.fn()
  const scope = effectScope()
  scope.run(() => bindHotkey('stopRun', stop))

  async function changeShortcut(stopRun: UserSetting['shortcutConfig'][string]): Promise<void> {
    settings.userSetting = { ...settings.userSetting, shortcutConfig: { stopRun } }
    // The watcher runs asynchronously after a change, so wait for it before looking at the
    // bindings.
    await nextTick()
  }

  await userEvent.keyboard('{Shift>}{F5}{/Shift}')
  expect(stop).toHaveBeenCalledTimes(1)

  await changeShortcut({ value: 'Shift,Ctrl,X', text: 'Shift + Ctrl + X' })
  // The binding is "*" for both the old and the new shortcut, so it stays in place, and the
  // handler reads the new keys at the next press.
  expect(hotkeys.getAllKeyCodes()).toHaveLength(1)
  await userEvent.keyboard('{Control>}{Shift>}x{/Shift}{/Control}')
  expect(stop).toHaveBeenCalledTimes(2)

  await changeShortcut({ value: 'Shift,Ctrl,X', text: shortcutPrompts.idle })
  // The prompt text means that no key is chosen, even though a value is still stored, so the
  // binding is removed.
  expect(hotkeys.getAllKeyCodes()).toEqual([])

  await changeShortcut({ value: 'F6', text: 'F6' })
  scope.stop()
  expect(hotkeys.getAllKeyCodes()).toEqual([])
})
