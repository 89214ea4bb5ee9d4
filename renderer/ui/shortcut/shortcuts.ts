import type { TextKey } from '@/foundation/i18n/i18n'

/** A keyboard shortcut that the user can change. */
export interface Shortcut {
  id?: string
  /**
   * The keys of the shortcut. They are joined by commas if the user has entered them, or by plus signs in a
   * default shortcut. This value is compared to find out whether the shortcut has changed.
   */
  value: string
  /** The text that the user sees: the keys, such as `Ctrl + S`, or one of the `shortcutPrompts`. */
  text: string
  /** Error message if the shortcut is already in use, otherwise an empty string. */
  validate?: string
  active?: boolean
}

/** A command of the robot editor, such as "Run", with its keyboard shortcut. */
export interface ShortcutEntry extends Required<Shortcut> {
  name: TextKey
  showSettingCenter: boolean
}

/** The texts that ask the user to press keys. A shortcut field displays them while no shortcut is set. */
export const shortcutPrompts = {
  idle: '点击设置按键',
  firstKey: '输入按键',
  newKey: '输入新的按键',
}

function entry(id: string, name: TextKey, keys: string, showSettingCenter = true): ShortcutEntry {
  return { id, name, value: keys, text: keys, validate: '', active: false, showSettingCenter }
}

export const defaultShortcuts = {
  run: entry('run', 'run', 'F5'),
  debug: entry('debug', 'debug', 'F10'),
  continueDebug: entry('continueDebug', 'debuggingContinues', 'F9'),
  nextDebug: entry('nextDebug', 'debuggingNext', 'F8'),
  stopRun: entry('stopRun', 'stop', 'Shift + F5'),
  save: entry('save', 'common.save', 'Ctrl + S', false),
  undo: entry('undo', 'common.undo', 'Ctrl + Z', false),
  redo: entry('redo', 'common.redo', 'Ctrl + Shift + Z', false),
}

export type ShortcutAction = keyof typeof defaultShortcuts

/** The keyboard shortcuts of the commands in the context menu of an action. */
export const menuShortcuts = {
  runHere: 'Ctrl+Alt+H',
  runDebug: 'Ctrl+Alt+R',
  enableToggle: 'Ctrl+B',
  copy: 'Ctrl+C',
  cut: 'Ctrl+X',
  paste: 'Ctrl+V',
  mergeGroup: 'Ctrl+G',
  unGroup: 'Ctrl+Shift+G',
  deleteNode: 'Delete',
  selectAll: 'Ctrl+A',
}

/**
 * Shortcuts that the client uses for something else. If the user assigns one of them to a command, the
 * settings display a conflict.
 */
export const reservedShortcutKeys: readonly string[] = [
  ...Object.values(menuShortcuts),
  ...['ctrl+w', 'ctrl+r', 'ctrl+s', 'ctrl+z', 'ctrl+shift+z', 'f3', 'esc', 'ctrl+tab', 'ctrl+shift+tab'],
  ...['f1', 'alt+h', 'ctrl+q', 'shift+esc', 'alt+a'],
]
