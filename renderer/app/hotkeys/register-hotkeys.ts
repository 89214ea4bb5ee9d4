import { HOTKEY_SCOPE, hotkeys, type ShortcutAction } from '@/ui'
import { getCurrentInstance, onActivated, onDeactivated, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useUserSetting } from '../settings/user-setting'
import { combinationOf, effectiveShortcuts, isPressed } from './shortcut-table'

hotkeys.setScope(HOTKEY_SCOPE)

/** What lies over the page. While it closes it counts no more, or a quick Ctrl+S would be lost. */
const COVERS =
  ':is(.ant-modal-mask, .ant-image-preview-mask):not([class*="-leave"]), .ant-drawer-open:not(.no-mask)'

const isPageCovered = () => [...document.querySelectorAll(COVERS)].some((cover) => cover.checkVisibility())

/** Binds a combination until the calling scope ends, and follows its changes; an empty one binds nothing. */
export function bindKeys(keys: MaybeRefOrGetter<string>, handler: (event: KeyboardEvent) => unknown): void {
  // A page that is kept in the background has no say.
  let isShown = true
  if (getCurrentInstance()) {
    onActivated(() => (isShown = true))
    onDeactivated(() => (isShown = false))
  }

  function press(event: KeyboardEvent): void {
    // An undo, for one, would change the flow unseen behind a dialog.
    if (isShown && !isPageCovered()) handler(event)
  }

  watch(
    () => toValue(keys),
    (combination, _, onCleanup) => {
      if (!combination) return
      hotkeys(combination, HOTKEY_SCOPE, press)
      onCleanup(() => hotkeys.unbind(combination, HOTKEY_SCOPE, press))
    },
    { immediate: true },
  )
}

/** The keys of a command as they are shown; empty when it has none. */
export function shortcutText(id: ShortcutAction): string {
  const entry = effectiveShortcuts(useUserSetting().userSetting.shortcutConfig)[id]
  return combinationOf(entry) && entry.text.replace(/\s/g, '')
}

/** Binds a command to the keys that the settings give it, now and after every change of them. */
export function bindHotkey(id: ShortcutAction, handler: () => unknown): void {
  bindKeys(
    // The library knows no names such as "!", which the user can record: it hands over every key.
    () => shortcutText(id) && '*',
    (event) => {
      if (!isPressed(shortcutText(id), event)) return
      event.preventDefault()
      handler()
    },
  )
}
