import { bindKeys } from '@/app/hotkeys/register-hotkeys'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { menuShortcuts } from '@/ui'
import { useEventListener } from '@vueuse/core'
import { contextMenuItems, runMenuAction } from './menu-items'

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

  for (const item of contextMenuItems) {
    bindKeys(menuShortcuts[item.key], (event) => {
      if (!isInFlow || !flow.loadedNodes) return
      event.preventDefault()
      runMenuAction(item, flow.activeId ? flow.rowOf(flow.activeId) : undefined)
    })
  }
}
