import { createDoubleClickTimer } from '@/foundation/helpers/double-click'
import { ref, type Ref } from 'vue'
import { isCommandAvailable, runCommand, type Command } from '../commands/command'
import type { EditorState } from '../commands/editor-state'

/**
 * Creates the function that runs a command of the toolbar. While the command is still running, this function
 * ignores further clicks and shortcuts.
 */
export function createToolbarAction(
  command: Command,
  state: EditorState,
): { isWorking: Ref<boolean>; activate: () => Promise<void> } {
  const isWorking = ref(false)
  const pause = createDoubleClickTimer()

  function isRepeat(): boolean {
    const { ignoresRepeats = false } = command
    if (pause.isOver()) return false
    return typeof ignoresRepeats === 'function' ? ignoresRepeats() : ignoresRepeats
  }

  async function activate(): Promise<void> {
    if (isRepeat() || isWorking.value) return
    if (isCommandAvailable(command, state)) pause.start()
    const work = runCommand(command, state, 'toolbar')
    if (!(work instanceof Promise)) return
    isWorking.value = true
    await work.finally(() => (isWorking.value = false))
  }

  return { isWorking, activate }
}
