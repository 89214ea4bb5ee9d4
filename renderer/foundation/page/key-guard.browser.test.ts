/*
 * Dispatches synthetic keyboard and mouse events on the body and checks which ones the `document`
 * listeners, registered by the bare import, cancel.
 */
import { expect, test } from 'vitest'
import './key-guard'

test.each<[KeyboardEventInit, boolean]>([
  [{ key: 's', ctrlKey: true }, true],
  [{ key: 'Z', ctrlKey: true, shiftKey: true }, true],
  [{ key: 'p', metaKey: true }, true],
  [{ key: 'S', shiftKey: true }, false],
  [{ key: 'f', altKey: true }, false],
  [{ key: 'c', ctrlKey: true }, false],
  [{ key: 'F12', ctrlKey: true }, true],
  [{ key: 'F5' }, true],
  [{ key: 'Tab', shiftKey: true }, true],
])("if the user presses the keys %o, the browser's default action is prevented: %s", (init, isPrevented) => {
  // Without `bubbles` the event wouldn't reach `document`, and without `cancelable` a call of
  // `preventDefault` would have no effect.
  const event = new KeyboardEvent('keydown', { ...init, bubbles: true, cancelable: true })
  document.body.dispatchEvent(event)
  expect(event.defaultPrevented).toBe(isPrevented)
})

test("a right click doesn't open the browser's context menu", () => {
  // `dispatchEvent` returns false if a listener has cancelled the event.
  expect(
    document.body.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true })),
  ).toBe(false)
})
