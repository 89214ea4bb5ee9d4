import { bindKeys } from '@/app/hotkeys/register-hotkeys'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useEventListener } from '@vueuse/core'
import { runCommand } from '../commands/command'
import { commands } from '../commands/commands'
import { editorState } from '../commands/editor-state'

const FLOW_AREA = '#listwrapper, .editor-tool'

/** The menu's keys, which act only while the user is at work in the flow: elsewhere Delete means something else. */
export function useMenuShortcuts(): void {
  const flow = useFlowStore()

  let isInFlow = true
  useEventListener(
    ['pointerdown', 'focusin'],
    ({ target }) => (isInFlow = target instanceof Element && target.closest(FLOW_AREA) !== null),
    { capture: true },
  )

  for (const { command, flowKeys } of commands) {
    if (!flowKeys) continue
    bindKeys(flowKeys, (event) => {
      if (!isInFlow || !flow.loadedNodes) return
      event.preventDefault()
      runCommand(command, editorState(flow.activeId ? flow.rowOf(flow.activeId) : undefined), 'contextMenu')
    })
  }
}
