import { t } from '@/foundation/i18n/i18n'
import {
  defaultShortcuts,
  pressedKeys,
  reservedShortcutKeys,
  shortcutPrompts,
  type ShortcutAction,
  type ShortcutEntry,
} from '@/ui'
import { mapValues } from 'es-toolkit'
import type { UserSetting } from '../settings/user-setting-format'

/** The default table with the user's own keys in it. */
export function effectiveShortcuts(
  config: UserSetting['shortcutConfig'],
): Record<ShortcutAction, ShortcutEntry> {
  return mapValues(defaultShortcuts, (entry) => {
    const { value = entry.value, text = entry.text } = config[entry.id] ?? {}
    return { ...entry, value, text }
  })
}

/** The combination as it is bound and compared; empty for a shortcut that was cleared. */
export function combinationOf({ value, text }: Pick<ShortcutEntry, 'value' | 'text'>): string {
  if (!value || Object.values(shortcutPrompts).includes(text)) return ''
  return text.replace(/\s/g, '').toLowerCase()
}

/** The capture field has another order than the tables, and another name for Escape. A last "+" is a key. */
const inOneOrder = (combination: string) =>
  combination
    .toLowerCase()
    .replace('escape', 'esc')
    .split(/\+(?=.)/)
    .sort()
    .join(' ')

/** Whether the capture field would record these keys for the event. */
export function isPressed(combination: string, event: KeyboardEvent): boolean {
  const keys = pressedKeys(event)
  const spellings = [keys]
  // The default keys are Latin letters, which not every layout has.
  const latinLetter = /^[^ -~]$/.test(event.key) && /^Key(.)$/.exec(event.code)?.[1]
  if (latinLetter) spellings.push(keys.with(-1, latinLetter))
  return !event.metaKey && spellings.some((names) => inOneOrder(names.join('+')) === inOneOrder(combination))
}

/** Says what else has the entry's keys; empty when they are free. */
export function conflictsOf(entry: ShortcutEntry, entries: readonly ShortcutEntry[]): string {
  const wanted = inOneOrder(combinationOf(entry))
  if (!wanted) return ''
  const reserved = reservedShortcutKeys.filter((keys) => inOneOrder(keys) === wanted)
  const others = entries.filter(
    (other) => other.id !== entry.id && inOneOrder(combinationOf(other)) === wanted,
  )
  return [
    ...reserved.map((keys) => t('shortcutConflict.reserved', { keys })),
    ...others.map(({ name }) => t('shortcutConflict.command', { name: t(name) })),
  ].join('')
}
