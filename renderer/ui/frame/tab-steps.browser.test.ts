/*
 * Drives the Tab handler with real key presses in a browser and reads which element has the focus
 * after each one. The handler sits on the body itself, so one call at the start still serves after
 * the test has replaced the body's content.
 */
import '@/foundation/key-guard'
import { userEvent } from 'vitest/browser'
import { expect, test } from 'vitest'
import { stepThroughFieldsByTab } from './tab-steps'

stepThroughFieldsByTab()

test('Tab steps through the fields of a form, round and back, and does nothing elsewhere', async () => {
  document.body.innerHTML = `
    <button id="outside"></button><button id="beside"></button>
    <form><input id="phone"><input disabled><input id="password"><button type="button" id="send">Send</button></form>`
  const focusAfter = async (keys: string) => {
    await userEvent.keyboard(keys)
    return document.activeElement?.id
  }
  document.getElementById('phone')?.focus()
  expect(await focusAfter('{Tab}')).toBe('password')
  expect(await focusAfter('{Tab}')).toBe('send')
  // With three reachable fields, the step from index 2 gives 3 % 3 = 0; back from index 0 gives
  // -1, which `at` reads as the last field.
  expect(await focusAfter('{Tab}')).toBe('phone')
  expect(await focusAfter('{Shift>}{Tab}{/Shift}')).toBe('send')

  // This button belongs to no form or dialog, so the handler finds no area to step through.
  document.getElementById('outside')?.focus()
  expect(await focusAfter('{Tab}')).toBe('outside')
})
