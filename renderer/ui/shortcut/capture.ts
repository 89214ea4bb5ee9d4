import { HOTKEY_SCOPE, hotkeys } from './hotkeys'

const modifiers = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta']

/** One field captures at a time; its scope keeps the shortcuts of the page silent. */
let capturingScope = ''

/** The names under which a combination is recorded. */
export function pressedKeys({ key, ctrlKey, shiftKey, altKey }: KeyboardEvent): string[] {
  return [
    ...(altKey ? ['Alt'] : []),
    ...(shiftKey ? ['Shift'] : []),
    ...(ctrlKey ? ['Ctrl'] : []),
    key === ' ' ? 'space' : key,
  ]
}

/** Hands over each combination that is pressed in the element, until `stopCapture`. */
export function startCapture(scope: string, element: HTMLElement, take: (keys: string[]) => void): void {
  stopCapture(capturingScope)
  capturingScope = scope
  hotkeys.setScope(scope)
  hotkeys('*', { scope, element }, (event) => {
    if (!modifiers.includes(event.key) && !event.repeat) take(pressedKeys(event))
    // No one else gets the key: Escape would close a dialog, F5 would load the page anew.
    return false
  })
}

export function stopCapture(scope: string): void {
  if (!scope || scope !== capturingScope) return
  capturingScope = ''
  hotkeys.deleteScope(scope, HOTKEY_SCOPE)
}
