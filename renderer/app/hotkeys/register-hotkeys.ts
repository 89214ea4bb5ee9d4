import { HOTKEY_SCOPE, hotkeys, type ShortcutAction } from '@/ui'
import { getCurrentInstance, onActivated, onDeactivated, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useUserSetting } from '../settings/user-setting'
import { getKeyCombination, getCurrentShortcuts, isCombinationPressed } from './shortcut-table'

hotkeys.setScope(HOTKEY_SCOPE)

/**
 * Selector for the dialogs, image previews and drawers that cover the page. Those that are already fading out
 * don't count, so that pressing Ctrl+S right after closing a dialog still works.
 */
const COVER_SELECTOR =
  ':is(.ant-modal-mask, .ant-image-preview-mask):not([class*="-leave"]), .ant-drawer-open:not(.no-mask)'

const isPageCovered = () =>
  [...document.querySelectorAll(COVER_SELECTOR)].some((cover) => cover.checkVisibility())

/**
 * Calls the handler when the user presses the given key combination, until the current Vue scope ends. If the
 * combination changes, the new one is used. An empty string registers nothing.
 */
export function bindKeyCombination(
  keys: MaybeRefOrGetter<string>,
  handler: (event: KeyboardEvent) => unknown,
): void {
  // `<KeepAlive>` keeps hidden screens in memory. Their shortcuts must not work while they are hidden.
  let isShown = true
  if (getCurrentInstance()) {
    onActivated(() => (isShown = true))
    onDeactivated(() => (isShown = false))
  }

  function handlePress(event: KeyboardEvent): void {
    // While a dialog covers the page, the user wouldn't see what a shortcut such as Undo changes in the flow.
    if (isShown && !isPageCovered()) handler(event)
  }

  watch(
    () => toValue(keys),
    (combination, _, onCleanup) => {
      if (!combination) return
      hotkeys(combination, HOTKEY_SCOPE, handlePress)
      onCleanup(() => hotkeys.unbind(combination, HOTKEY_SCOPE, handlePress))
    },
    { immediate: true },
  )
}

/** Returns the keys of a command as they are displayed, or an empty string if the command has no shortcut. */
export function getShortcutText(id: ShortcutAction): string {
  const entry = getCurrentShortcuts(useUserSetting().userSetting.shortcutConfig)[id]
  return getKeyCombination(entry) && entry.text.replace(/\s/g, '')
}

/**
 * Calls the handler when the user presses the shortcut of a command. If the user changes the shortcut in the
 * settings, the new one is used.
 */
export function bindHotkey(id: ShortcutAction, handler: () => unknown): void {
  bindKeyCombination(
    // The hotkeys library doesn't know keys such as "!", which users can choose. Therefore listen to all keys
    // ("*"), and compare them in the handler.
    () => getShortcutText(id) && '*',
    (event) => {
      if (!isCombinationPressed(getShortcutText(id), event)) return
      event.preventDefault()
      handler()
    },
  )
}
