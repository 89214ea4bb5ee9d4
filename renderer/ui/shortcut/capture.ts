import { HOTKEY_SCOPE, hotkeys } from './hotkeys'

const modifiers = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta']

/**
 * The scope of the field in which the user is recording a shortcut, or an empty string. In the library
 * `hotkeys`, only the shortcuts of the active scope work. So the shortcuts of the page have no effect during
 * the recording.
 */
let capturingScope = ''

/**
 * Returns the names of the pressed keys, in the form in which shortcuts are stored, such as `Shift` and `F5`.
 */
export function getPressedKeys({ key, ctrlKey, shiftKey, altKey }: KeyboardEvent): string[] {
  return [
    ...(altKey ? ['Alt'] : []),
    ...(shiftKey ? ['Shift'] : []),
    ...(ctrlKey ? ['Ctrl'] : []),
    key === ' ' ? 'space' : key,
  ]
}

/**
 * Calls `onKeys` for each key combination that the user presses in the element, until `stopKeyCapture` is
 * called.
 */
export function startKeyCapture(
  hotkeyScope: string,
  element: HTMLElement,
  onKeys: (keys: string[]) => void,
): void {
  stopKeyCapture(capturingScope)
  capturingScope = hotkeyScope
  hotkeys.setScope(hotkeyScope)
  hotkeys('*', { scope: hotkeyScope, element }, (event) => {
    if (!modifiers.includes(event.key) && !event.repeat) onKeys(getPressedKeys(event))
    // Returning false hides the key press from all other handlers. Otherwise, Escape would close the dialog,
    // and F5 would reload the page.
    return false
  })
}

export function stopKeyCapture(hotkeyScope: string): void {
  if (!hotkeyScope || hotkeyScope !== capturingScope) return
  capturingScope = ''
  hotkeys.deleteScope(hotkeyScope, HOTKEY_SCOPE)
}
