import { t } from '@/foundation/i18n/i18n'
import {
  defaultShortcuts,
  getPressedKeys,
  reservedShortcutKeys,
  shortcutPrompts,
  type ShortcutAction,
  type ShortcutEntry,
} from '@/ui'
import { mapValues } from 'es-toolkit'
import type { UserSetting } from '../settings/user-setting-format'

/** Returns the keyboard shortcuts of all commands: the one that the user has chosen, or the default one. */
export function getCurrentShortcuts(
  config: UserSetting['shortcutConfig'],
): Record<ShortcutAction, ShortcutEntry> {
  return mapValues(defaultShortcuts, (entry) => {
    const { value = entry.value, text = entry.text } = config[entry.id] ?? {}
    return { ...entry, value, text }
  })
}

/**
 * Returns the key combination without spaces and in lower case, such as "ctrl+s", so that it can be
 * registered and compared. Returns an empty string if the user has removed the shortcut.
 */
export function getKeyCombination({ value, text }: Pick<ShortcutEntry, 'value' | 'text'>): string {
  if (!value || Object.values(shortcutPrompts).includes(text)) return ''
  return text.replace(/\s/g, '').toLowerCase()
}

/**
 * Sorts the keys of a combination, so that "Ctrl+Shift+A" and "Shift+Ctrl+A" are equal. A plus sign at the
 * end is a key, not a separator.
 */
const sortKeys = (combination: string) =>
  combination
    .toLowerCase()
    .replace('escape', 'esc')
    .split(/\+(?=.)/)
    .sort()
    .join(' ')

/** Returns whether the keyboard event is a press of this key combination. */
export function isCombinationPressed(combination: string, event: KeyboardEvent): boolean {
  const keys = getPressedKeys(event)
  const possibleKeys = [keys]
  // If the keyboard layout has no Latin letters, also compare the Latin letter at the same position of the
  // keyboard, because the default shortcuts use Latin letters.
  const latinLetter = /^[^ -~]$/.test(event.key) && /^Key(.)$/.exec(event.code)?.[1]
  if (latinLetter) possibleKeys.push(keys.with(-1, latinLetter))
  return !event.metaKey && possibleKeys.some((names) => sortKeys(names.join('+')) === sortKeys(combination))
}

/**
 * Returns a message that lists what else uses the same keyboard shortcut, or an empty string if there is no
 * conflict.
 */
export function describeShortcutConflicts(entry: ShortcutEntry, entries: readonly ShortcutEntry[]): string {
  const sortedKeys = sortKeys(getKeyCombination(entry))
  if (!sortedKeys) return ''
  const reserved = reservedShortcutKeys.filter((keys) => sortKeys(keys) === sortedKeys)
  const others = entries.filter(
    (other) => other.id !== entry.id && sortKeys(getKeyCombination(other)) === sortedKeys,
  )
  return [
    ...reserved.map((keys) => t('shortcutConflict.reserved', { keys })),
    ...others.map(({ name }) => t('shortcutConflict.command', { name: t(name) })),
  ].join('')
}
