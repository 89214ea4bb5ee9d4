import hotkeys from 'hotkeys-js'

/**
 * The scope of all shortcuts of the editor. A component that needs all keys itself switches to another scope.
 */
export const HOTKEY_SCOPE = 'global'

const isFunctionKey = ({ key }: KeyboardEvent) => /^F\d+$/.test(key)
const isSave = ({ key, ctrlKey, shiftKey, altKey }: KeyboardEvent) =>
  ctrlKey && !shiftKey && !altKey && key.toLowerCase() === 's'

// By default, the library ignores all shortcuts while a text field has the focus. Function keys and Ctrl+S
// must work there, too.
const isOutsideTextFields = hotkeys.filter
hotkeys.filter = (event) => isFunctionKey(event) || isSave(event) || isOutsideTextFields(event)

export { hotkeys }
