import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import { HOTKEY_SCOPE, hotkeys } from './hotkeys'
import ShortcutInput from './ShortcutInput.vue'
import { shortcutPrompts, type Shortcut } from './shortcuts'

const run = vi.fn()

beforeEach(() => {
  run.mockClear()
  hotkeys('f5', HOTKEY_SCOPE, (event) => {
    event.preventDefault()
    run()
  })
  hotkeys.setScope(HOTKEY_SCOPE)
})
afterEach(() => hotkeys.deleteScope(HOTKEY_SCOPE))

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

test('records what is pressed, modifiers in their order, until the field is left', async () => {
  const { entry, field, screen, closeDialog } = show()
  await field.click()
  expect(entry.value).toMatchObject({ text: '输入按键', active: true })
  const { id } = entry.value
  expect(id).toBeTruthy()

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
  expect(run).not.toHaveBeenCalled()
  expect(closeDialog).not.toHaveBeenCalled()

  await screen.getByRole('button', { name: 'elsewhere' }).click()
  await userEvent.keyboard('{F5}')
  expect(run).toHaveBeenCalledOnce()
})

test('takes one combination when it is started from the keyboard, and can then be left', async () => {
  const { entry, screen } = show({ text: 'F6', value: 'F6' })
  await userEvent.keyboard('{Tab}{Enter}{Tab}')
  expect(entry.value.text).toBe('Tab')
  await userEvent.keyboard('{Tab}')
  await expect.element(screen.getByRole('button', { name: 'elsewhere' })).toHaveFocus()
  expect(entry.value.text).toBe('Tab')
})

test('gives the keys back when it is removed while it listens', async () => {
  const { field, screen } = show()
  await field.click()
  await screen.unmount()
  await userEvent.keyboard('{F5}')
  expect(run).toHaveBeenCalledOnce()
})

test('shows what the caller says about the combination', async () => {
  const { entry, field } = show({ text: 'Ctrl + c', value: 'Ctrl,c' })
  entry.value = { ...entry.value, validate: 'taken' }
  await expect.element(field).toHaveTextContent('taken')
})

test('leaves text editing keys to a focused text field, but not function keys and saving', async () => {
  const erase = vi.fn()
  const save = vi.fn(() => false)
  hotkeys('delete', HOTKEY_SCOPE, erase)
  hotkeys('ctrl+s', HOTKEY_SCOPE, save)
  const screen = render(defineComponent(() => () => h('input')))
  await screen.getByRole('textbox').click()
  await userEvent.keyboard('{Delete}{F5}{Control>}s{/Control}')
  expect(erase).not.toHaveBeenCalled()
  expect(run).toHaveBeenCalledOnce()
  expect(save).toHaveBeenCalledOnce()
})
