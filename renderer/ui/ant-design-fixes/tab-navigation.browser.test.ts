/*
 * Checks which element has the focus after Tab, using small pages written as HTML.
 * `enableTabNavigation` runs once for the file, because its listener is on the body itself and
 * stays there when a test replaces the body's content.
 */
import '@/foundation/page/key-guard'
import { userEvent } from 'vitest/browser'
import { expect, test } from 'vitest'
import { enableTabNavigation } from './tab-navigation'

enableTabNavigation()

/**
 * Returns an empty string if the focused element has no id, so the elements that a test expects
 * need one.
 */
const focusAfter = async (keys: string) => {
  await userEvent.keyboard(keys)
  return document.activeElement?.id
}

test('Tab moves the focus through the fields of a form and from the last field back to the first', async () => {
  document.body.innerHTML = `
    <button id="outside"></button><button id="beside"></button>
    <form><input id="phone"><input disabled><input id="password"><button type="button" id="send">Send</button></form>`
  document.getElementById('phone')?.focus()
  expect(await focusAfter('{Tab}')).toBe('password')
  expect(await focusAfter('{Tab}')).toBe('send')
  // The disabled input doesn't count, so `send` has the index 2, and (2 + 1) % 3 leads back to 0.
  // With Shift, (0 - 1) % 3 is -1, which `at` takes as the last field.
  expect(await focusAfter('{Tab}')).toBe('phone')
  expect(await focusAfter('{Shift>}{Tab}{/Shift}')).toBe('send')

  // This button has no form, section or dialog around it, so Tab must not even reach its neighbour
  // `beside`.
  document.getElementById('outside')?.focus()
  expect(await focusAfter('{Tab}')).toBe('outside')
})

test('Tab also focuses a button outside the form if both are in the same <section>', async () => {
  document.body.innerHTML = `
    <section><div id="tab" role="tab" tabindex="0"></div><form><input id="phone"></form><button id="offline"></button></section>`
  document.getElementById('phone')?.focus()
  expect(await focusAfter('{Tab}')).toBe('offline')
  expect(await focusAfter('{Tab}')).toBe('tab')
})

test('Tab also focuses a button outside the form if both are in the same dialog', async () => {
  document.body.innerHTML = `
    <div role="dialog"><div tabindex="0"><form><input id="name"></form><button id="ok"></button></div></div>
    <form><div id="editor" contenteditable="true"></div><input></form>`
  document.getElementById('name')?.focus()
  expect(await focusAfter('{Tab}')).toBe('ok')
  // The inner `div` has a `tabindex` but no role, so it is skipped.
  expect(await focusAfter('{Tab}')).toBe('name')

  const editor = document.getElementById('editor')
  // This listener runs before the one on the body, which then sees that the editor uses Tab
  // itself.
  editor?.addEventListener('keydown', (event) => event.preventDefault())
  editor?.focus()
  expect(await focusAfter('{Tab}')).toBe('editor')
})

test('if an alert has opened by itself, the first Tab focuses the alert, and the second Tab its button', async () => {
  document.body.innerHTML = `
    <form><input id="name"><input id="last"></form>
    <div role="dialog" id="alert" tabindex="-1" data-unasked><div class="ant-modal"><button id="ok">OK</button></div></div>`
  document.getElementById('name')?.focus()
  expect(await focusAfter('{Tab}')).toBe('alert')
  expect(await focusAfter('{Tab}')).toBe('ok')
  // Without a focused element, the key starts at the body, and the search for the topmost dialog
  // finds the alert again.
  document.getElementById('ok')?.blur()
  expect(await focusAfter('{Tab}')).toBe('alert')
})

test('Tab focuses editable text areas, but skips fields that are inert', async () => {
  document.body.innerHTML = `
    <div data-tab-area>
      <input id="name"><div inert><input></div><div id="value" contenteditable="plaintext-only"></div><input id="last">
    </div>`
  document.getElementById('name')?.focus()
  expect(await focusAfter('{Tab}')).toBe('value')
  expect(await focusAfter('{Tab}')).toBe('last')
})
