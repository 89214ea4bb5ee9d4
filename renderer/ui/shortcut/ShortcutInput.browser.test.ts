/*
 * Checks who receives a key press: the field that records a shortcut, or the shortcuts of the
 * page. Only one scope of `hotkeys` is active at a time, and recording switches to another one. An
 * F5 command in the page's scope therefore shows whether the page's shortcuts are working. The
 * scope is shared by all tests, so it is set up before each test and emptied afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import { HOTKEY_SCOPE, hotkeys } from './hotkeys'
import ShortcutInput from './ShortcutInput.vue'
import { shortcutPrompts, type Shortcut } from './shortcuts'

const runF5Command = vi.fn()

beforeEach(() => {
  runF5Command.mockClear()
  hotkeys('f5', HOTKEY_SCOPE, (event) => {
    // Otherwise, F5 would reload the page in which the tests run.
    event.preventDefault()
    runF5Command()
  })
  hotkeys.setScope(HOTKEY_SCOPE)
})
// Also removes the shortcuts that a test has added itself. If they stayed, F5 would have several
// handlers in the next test.
afterEach(() => hotkeys.deleteScope(HOTKEY_SCOPE))

/**
 * The `div` plays the part of a dialog that reacts to keys bubbling up from the field. The button
 * gives the focus a place outside the field.
 */
function show(shortcut: Partial<Shortcut> = {}) {
  const entry = ref<Shortcut>({ text: shortcutPrompts.idle, value: '', ...shortcut })
  const closeDialog = vi.fn()
  const screen = render(
    defineComponent(() => () => [
      h('div', { onKeydown: closeDialog }, [
        h(ShortcutInput<Shortcut>, {
          modelValue: entry.value,
          'onUpdate:modelValue': (changed: Shortcut) => (entry.value = changed),
        }),
      ]),
      h('button', 'elsewhere'),
    ]),
  )
  return { entry, closeDialog, screen, field: screen.getByRole('group') }
}

test('the field for a keyboard shortcut records each key combination until the user leaves the field', async () => {
  const { entry, field, screen, closeDialog } = show()
  await field.click()
  expect(entry.value).toMatchObject({ text: '输入按键', active: true })
  // The id is assigned when the recording starts, and must stay the same for all key combinations
  // below.
  const { id } = entry.value
  expect(id).toBeTruthy()

  // Keys with `>` stay pressed in the following rows until they are released in the fourth. A
  // modifier alone records nothing, so the first row still shows the prompt. The order is always
  // Alt, Shift, Ctrl, even though Ctrl was pressed first.
  const pressed: [keys: string, text: string, value: string][] = [
    ['{Control>}', '输入按键', ''],
    ['s', 'Ctrl + s', 'Ctrl,s'],
    ['{Shift>}S', 'Shift + Ctrl + S', 'Shift,Ctrl,S'],
    ['{Alt>}K{/Alt}{/Shift}{/Control}', 'Alt + Shift + Ctrl + K', 'Alt,Shift,Ctrl,K'],
    [' ', 'space', 'space'],
    ['{Escape}', 'Escape', 'Escape'],
    ['{F5}', 'F5', 'F5'],
  ]
  for (const [keys, text, value] of pressed) {
    await userEvent.keyboard(keys)
    expect(entry.value).toMatchObject({ id, text, value })
  }
  expect(runF5Command).not.toHaveBeenCalled()
  expect(closeDialog).not.toHaveBeenCalled()

  // Leaving the field ends the recording and makes the page's shortcuts work again.
  await screen.getByRole('button', { name: 'elsewhere' }).click()
  await userEvent.keyboard('{F5}')
  expect(runF5Command).toHaveBeenCalledOnce()
})

test('if the user starts recording a shortcut with Enter, the recording ends after one key combination', async () => {
  const { entry, screen } = show({ text: 'F6', value: 'F6' })
  // The first Tab moves the focus to the field, and Enter starts the recording. The second Tab is
  // recorded and doesn't move the focus. The next one moves it again, so keyboard users can leave
  // the field.
  await userEvent.keyboard('{Tab}{Enter}{Tab}')
  expect(entry.value.text).toBe('Tab')
  await userEvent.keyboard('{Tab}')
  await expect.element(screen.getByRole('button', { name: 'elsewhere' })).toHaveFocus()
  expect(entry.value.text).toBe('Tab')
})

test('after a field that records a shortcut is unmounted, F5 runs the command assigned to this key', async () => {
  const { field, screen } = show()
  await field.click()
  // The field disappears while it is still recording. If its scope stayed active, the page's
  // shortcuts would no longer work.
  await screen.unmount()
  await userEvent.keyboard('{F5}')
  expect(runF5Command).toHaveBeenCalledOnce()
})

test('the field for a keyboard shortcut shows the validation message that its parent component sets', async () => {
  const { entry, field } = show({ text: 'Ctrl + c', value: 'Ctrl,c' })
  entry.value = { ...entry.value, validate: 'taken' }
  await expect.element(field).toHaveTextContent('taken')
})

test('if a text field has the focus, the Delete key triggers no shortcut, but F5 and Ctrl+S do', async () => {
  const erase = vi.fn()
  // Returning false keeps the browser from opening its own dialog for saving the page.
  const save = vi.fn(() => false)
  hotkeys('delete', HOTKEY_SCOPE, erase)
  hotkeys('ctrl+s', HOTKEY_SCOPE, save)
  const screen = render(defineComponent(() => () => h('input')))
  await screen.getByRole('textbox').click()
  // Delete has to remain available for editing the text, whereas F5 and Ctrl+S have no use inside
  // a text field.
  await userEvent.keyboard('{Delete}{F5}{Control>}s{/Control}')
  expect(erase).not.toHaveBeenCalled()
  expect(runF5Command).toHaveBeenCalledOnce()
  expect(save).toHaveBeenCalledOnce()
})
