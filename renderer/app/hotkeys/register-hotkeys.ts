import { HOTKEY_SCOPE, hotkeys, type ShortcutAction } from '@/ui'
import { getCurrentInstance, onActivated, onDeactivated, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useUserSetting } from '../settings/user-setting'
import { getKeyCombination, getCurrentShortcuts, isCombinationPressed } from './shortcut-table'

hotkeys.setScope(HOTKEY_SCOPE)

/**
 * CSS selector for the dialogs, image previews and drawers that cover the page. While one of them is open,
 * keyboard shortcuts have no effect. The selector leaves out dialogs and image previews that are already
 * fading out.
 */
const COVER_SELECTOR =
  ':is(.ant-modal-mask, .ant-image-preview-mask):not([class*="-leave"]), .ant-drawer-open:not(.no-mask)'

const isPageCovered = () =>
  [...document.querySelectorAll(COVER_SELECTOR)].some((cover) => cover.checkVisibility())

/**
 * Calls the handler each time the user presses the key combination, until the calling Vue component is
 * unmounted. If `keys` changes, the new combination is used. An empty string means that there is no shortcut.
 */
export function bindKeyCombination(
  keys: MaybeRefOrGetter<string>,
  handler: (event: KeyboardEvent) => unknown,
): void {
  // `<KeepAlive>` keeps hidden screens in memory. The shortcuts of a screen must not work while it's hidden.
  let isShown = true
  if (getCurrentInstance()) {
    onActivated(() => (isShown = true))
    onDeactivated(() => (isShown = false))
  }

  function handlePress(event: KeyboardEvent): void {
    // Ignore shortcuts while a dialog covers the page. Otherwise the user could, for example, undo a change
    // without seeing it.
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

/**
 * Returns the keyboard shortcut of a command as it is displayed, such as "Ctrl+S". Returns an empty string if
 * the command has no shortcut.
 */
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
