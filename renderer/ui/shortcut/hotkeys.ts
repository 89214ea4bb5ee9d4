import hotkeys from 'hotkeys-js'

/** The scope in which all shortcuts of the editor are bound. A component that takes keys itself leaves it. */
export const HOTKEY_SCOPE = 'global'

const isFunctionKey = ({ key }: KeyboardEvent) => /^F\d+$/.test(key)
const isSave = ({ key, ctrlKey, shiftKey, altKey }: KeyboardEvent) =>
  ctrlKey && !shiftKey && !altKey && key.toLowerCase() === 's'

// A focused text field keeps the keys that edit text; by the library's own rule it would keep all keys.
const isOutsideTextFields = hotkeys.filter
hotkeys.filter = (event) => isFunctionKey(event) || isSave(event) || isOutsideTextFields(event)

export { hotkeys }
