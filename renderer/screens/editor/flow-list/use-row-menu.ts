import { useFlowStore } from '@/automation/project/document/flow-store'
import { computed, shallowRef } from 'vue'
import type { CommandSource } from '../commands/command'
import { getMenuPosition } from './menu-position'

/** Manages the context menu of the flow's rows: for which row it is open, and where it is displayed. */
export function useFlowRowMenu() {
  const flow = useFlowStore()
  const opened = shallowRef<{ id: string; source: CommandSource; x: number; y: number }>()

  const menu = computed(() => {
    if (!opened.value) return undefined
    const { id, ...place } = opened.value
    const row = flow.rowOf(id)
    return row && { row, ...place }
  })

  function openMenu(event: MouseEvent, id: string, source: CommandSource): void {
    if (source === 'contextMenu' && !flow.selectedAtomIds.includes(id)) flow.selectBlock(id)
    opened.value = { id, source, ...getMenuPosition(event, { width: innerWidth, height: innerHeight }) }
  }

  return { menu, openMenu, closeMenu: () => void (opened.value = undefined) }
}
