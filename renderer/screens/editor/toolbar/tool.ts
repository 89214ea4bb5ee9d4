import type { RunStatus } from '@/automation/run/running-store'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import { message, type ShortcutAction } from '@/ui'
import { ref } from 'vue'

export interface ToolbarState {
  status: RunStatus
  /** A run or a debug run of the editor is going on. */
  isRunning: boolean
  isBreak: boolean
  canUndo: boolean
  canRestore: boolean
  /** A Python module is shown. */
  isModule: boolean
  /** The shown process is not there to be worked on. */
  isBusy: boolean
  multiSelect: boolean
}

type Rule<Answer> = (state: ToolbarState) => Answer

export interface ToolbarItem {
  title: TextKey | Rule<TextKey>
  icon: string
  /** The title stands beside the icon. */
  isNamed?: boolean
  /** In a small window the title goes, or it would push the last tools out. */
  yieldsName?: Rule<boolean>
  class?: string
  hotkey?: ShortcutAction
  show?: Rule<boolean>
  disable?: Rule<boolean>
  /** The warning for its shortcut while it is hidden or disabled. */
  refusal?: TextKey | Rule<TextKey>
  isPressed?: Rule<boolean>
  /** A key that is held down or pressed again at once counts once. */
  ignoresRepeats?: boolean | (() => boolean)
  clickFn: () => unknown
}

const REPEAT_MS = 1500

/** An item at work: its button and its shortcut go through the same checks. */
export function createTool(item: ToolbarItem, state: () => ToolbarState) {
  const textOf = (text: TextKey | Rule<TextKey>) => t(typeof text === 'function' ? text(state()) : text)
  const isShown = () => item.show?.(state()) ?? true
  const isDisabled = () => item.disable?.(state()) ?? false
  const isWorking = ref(false)
  let lastAt = -Infinity

  function isRepeat(): boolean {
    const { ignoresRepeats = false } = item
    if (Date.now() - lastAt >= REPEAT_MS) return false
    return typeof ignoresRepeats === 'function' ? ignoresRepeats() : ignoresRepeats
  }

  async function activate(): Promise<void> {
    if (isRepeat() || isWorking.value) return
    if (!isShown() || isDisabled()) return void (item.refusal && message.warning(textOf(item.refusal)))
    lastAt = Date.now()
    const work = item.clickFn()
    if (!(work instanceof Promise)) return
    isWorking.value = true
    await work.finally(() => (isWorking.value = false))
  }

  return {
    title: () => textOf(item.title),
    isPressed: () => item.isPressed?.(state()),
    isWorking: () => isWorking.value,
    isShown,
    isDisabled,
    activate,
  }
}
