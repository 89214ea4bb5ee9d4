import { createDoubleClickTimer } from '@/foundation/helpers/double-click'
import { ref } from 'vue'
import { isCommandAvailable, runCommand, type Command } from '../commands/command'
import type { EditorState } from '../commands/editor-state'

/**
 * Creates the function that runs a toolbar command. It ignores clicks and shortcuts while the command is
 * still running.
 */
export function createToolbarAction(command: Command, state: EditorState) {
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
