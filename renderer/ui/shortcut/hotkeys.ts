import hotkeys from 'hotkeys-js'

/**
 * The scope of the keyboard shortcuts in the robot editor. In the library `hotkeys`, only the shortcuts of
 * the active scope work. So a component that needs all keys for itself activates another scope.
 */
export const HOTKEY_SCOPE = 'global'

const isFunctionKey = ({ key }: KeyboardEvent) => /^F\d+$/.test(key)
const isSave = ({ key, ctrlKey, shiftKey, altKey }: KeyboardEvent) =>
  ctrlKey && !shiftKey && !altKey && key.toLowerCase() === 's'

// By default, the library `hotkeys` ignores all shortcuts while a text field has the focus. Function keys and
// Ctrl+S must work there, too.
const isOutsideTextFields = hotkeys.filter
hotkeys.filter = (event) => isFunctionKey(event) || isSave(event) || isOutsideTextFields(event)

export { hotkeys }
