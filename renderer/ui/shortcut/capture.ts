import { HOTKEY_SCOPE, hotkeys } from './hotkeys'

const modifiers = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta']

/**
 * The scope of the field that is currently recording a shortcut, or an empty string. While this scope is
 * active, the shortcuts of the page do nothing.
 */
let capturingScope = ''

/** Returns the names of the pressed keys, as they are stored in a shortcut. */
export function getPressedKeys({ key, ctrlKey, shiftKey, altKey }: KeyboardEvent): string[] {
  return [
    ...(altKey ? ['Alt'] : []),
    ...(shiftKey ? ['Shift'] : []),
    ...(ctrlKey ? ['Ctrl'] : []),
    key === ' ' ? 'space' : key,
  ]
}

/** Calls `onKeys` for each key combination that is pressed in the element, until `stopKeyCapture` is called. */
export function startKeyCapture(scope: string, element: HTMLElement, onKeys: (keys: string[]) => void): void {
  stopKeyCapture(capturingScope)
  capturingScope = scope
  hotkeys.setScope(scope)
  hotkeys('*', { scope, element }, (event) => {
    if (!modifiers.includes(event.key) && !event.repeat) onKeys(getPressedKeys(event))
    // Keep the key from all other handlers. Escape would close a dialog, and F5 would reload the page.
    return false
  })
}

export function stopKeyCapture(scope: string): void {
  if (!scope || scope !== capturingScope) return
  capturingScope = ''
  hotkeys.deleteScope(scope, HOTKEY_SCOPE)
}
