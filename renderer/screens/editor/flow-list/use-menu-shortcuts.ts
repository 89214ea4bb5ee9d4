import { bindKeys } from '@/app/hotkeys/register-hotkeys'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { runCommand } from '../commands/command'
import { commands } from '../commands/commands'
import { editorState } from '../commands/editor-state'
import { isKeyArea, offerKeysToFlow } from '../commands/key-area'

/** The menu's keys, which act only while the user is at work in the flow: elsewhere Delete means something else. */
export function useMenuShortcuts(): void {
  const flow = useFlowStore()
  offerKeysToFlow()

  for (const { command, flowKeys } of commands) {
    if (!flowKeys) continue
    bindKeys(flowKeys, (event) => {
      if (!isKeyArea('flow') || !flow.loadedNodes) return
      event.preventDefault()
      // While several rows can be ticked, the active one may be none of them.
      const id = flow.multiSelect ? undefined : flow.activeId
      runCommand(command, editorState(id ? flow.rowOf(id) : undefined), 'contextMenu')
    })
  }
}
