import { bindKeyCombination } from '@/app/hotkeys/register-hotkeys'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { runCommand } from '../commands/command'
import { commands } from '../commands/commands'
import { getEditorStateForCommands } from '../commands/editor-state'
import { isLastUsedArea, enableFlowShortcuts } from '../commands/key-area'

/**
 * Enables the keyboard shortcuts of the flow's context menu. They work only while the user is working in the
 * flow, because keys such as Delete have another meaning elsewhere.
 */
export function useContextMenuShortcuts(): void {
  const flow = useFlowStore()
  enableFlowShortcuts()

  for (const { command, flowKeys } of commands) {
    if (!flowKeys) continue
    bindKeyCombination(flowKeys, (event) => {
      if (!isLastUsedArea('flow') || !flow.loadedNodes) return
      event.preventDefault()
      // In multi-select mode, a command applies only to the rows whose checkbox is ticked. The active row may
      // not be ticked, so don't pass it to the command.
      const id = flow.multiSelect ? undefined : flow.activeId
      runCommand(command, getEditorStateForCommands(id ? flow.rowOf(id) : undefined), 'contextMenu')
    })
  }
}
