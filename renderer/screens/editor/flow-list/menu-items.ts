/*
 * Defines the commands for the rows of the flow and runs them. Each entry of the table says when
 * it is refused, which rows it works on and what it calls. `runMenuAction` checks the refusal
 * first, then determines the row ids, and calls the command only if there are ids or the command
 * needs none. The selection is read from the flow store at the time of the call.
 */
import { isGroupKey } from '@/automation/flow/blocks'
import type { FlowRow } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { copyAtoms, cutAtoms, pasteAtoms } from '@/automation/project/editing/clipboard'
import { toggleAtomsEnabled } from '@/automation/project/editing/flags'
import { groupAtoms } from '@/automation/project/editing/insertion'
import { runFromNode, runSelection } from '@/automation/project/editing/partial-runs'
import { deleteAtoms, ungroupAtoms } from '@/automation/project/editing/removal'
import { getTargetNodeIds, selectAllNodes } from '@/automation/project/editing/selection'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import { message, type menuShortcuts } from '@/ui'

export interface ContextMenuItem {
  /**
   * Has to be a key of `menuShortcuts`, so the compiler rejects an item without an entry there.
   */
  key: keyof typeof menuShortcuts
  title: TextKey | ((row?: FlowRow) => TextKey)
  /** An item without one is reached by its shortcut only. */
  icon?: string
  /** The icon of its button on a row, for those that have one. */
  actionIcon?: string
  endsSection?: boolean
  /** Why it is not to be had for the row; nothing when it is. */
  refusal?: (row?: FlowRow) => TextKey | false
  /** What it works on where that is not the selection. */
  targets?: 'row' | 'none'
  clickFn: (ids: string[], row?: FlowRow) => unknown
}

/** A row's own buttons work on its block, whatever is selected. */
export type MenuSource = 'contextMenu' | 'action'

/**
 * A missing row doesn't count as disabled here, so the items that need a row check for it
 * themselves.
 */
const cannotRun = (row?: FlowRow) => useFlowStore().multiSelect || Boolean(row?.disabled)

export const contextMenuItems: readonly ContextMenuItem[] = [
  {
    key: 'runHere',
    title: 'runFromHere',
    icon: 'tools-run',
    // Without a row, the level is undefined and differs from 1, so the command is refused too.
    refusal: (row) => (cannotRun(row) || row?.level !== 1) && 'arrange.cannotRunFromHere',
    targets: 'row',
    clickFn: runFromNode,
  },
  {
    key: 'runDebug',
    title: 'runDebug',
    icon: 'tools-debug',
    actionIcon: 'tools-run',
    refusal: (row) => (cannotRun(row) || !row || isGroupKey(row.key)) && 'arrange.runDebugDisabledTip',
    clickFn: runSelection,
  },
  {
    key: 'enableToggle',
    title: (row) => (row?.disabled ? 'enableAtom' : 'disableAtom'),
    icon: 'tools-disabled',
    endsSection: true,
    // Without a row, the first target decides. `runMenuAction` doesn't call this with an empty
    // list.
    clickFn(ids, row = useFlowStore().rowOf(ids[0] ?? '')) {
      if (row) toggleAtomsEnabled(ids, row)
    },
  },
  { key: 'copy', title: 'copy', icon: 'tools-copy', clickFn: copyAtoms },
  { key: 'cut', title: 'cut', icon: 'tools-cut', clickFn: cutAtoms },
  {
    key: 'paste',
    title: 'paste',
    icon: 'tools-paste',
    endsSection: true,
    refusal: () => useFlowStore().multiSelect && 'arrange.pasteDisabledTip',
    targets: 'none',
    clickFn: pasteAtoms,
  },
  { key: 'mergeGroup', title: 'group', icon: 'tools-group', clickFn: groupAtoms },
  {
    key: 'unGroup',
    title: 'releaseGrouping',
    icon: 'tools-un-group',
    endsSection: true,
    refusal: (row) => !(row && isGroupKey(row.key)) && 'arrange.ungroupDisabledTip',
    targets: 'row',
    clickFn: ungroupAtoms,
  },
  {
    key: 'deleteNode',
    title: 'deleteNode',
    icon: 'atom-delete',
    actionIcon: 'atom-delete',
    clickFn: deleteAtoms,
  },
  { key: 'selectAll', title: 'selectAll', targets: 'none', clickFn: selectAllNodes },
]

export const isMenuItemDisabled = (item: ContextMenuItem, row?: FlowRow) => Boolean(item.refusal?.(row))

export const getMenuItemTitle = ({ title }: ContextMenuItem, row?: FlowRow) =>
  t(typeof title === 'function' ? title(row) : title)

/**
 * 'row' comes before the source, so such an item gets the single id even from a button on the row.
 * Items with 'none' aren't treated specially, and still receive the ids found here.
 */
function targetsOf(item: ContextMenuItem, row: FlowRow | undefined, source: MenuSource): string[] {
  if (row && item.targets === 'row') return [row.id]
  return row && source === 'action' ? useFlowStore().getBlockNodeIds(row.id) : getTargetNodeIds()
}

export function runMenuAction(
  item: ContextMenuItem,
  row?: FlowRow,
  source: MenuSource = 'contextMenu',
): unknown {
  // Checked here as well as for the disabled state, because a shortcut can trigger an item without
  // the menu being open.
  const refusal = item.refusal?.(row)
  if (refusal) return message.warning(t(refusal))
  const ids = targetsOf(item, row, source)
  // For example, copying with nothing selected yields no ids and ends in the warning below, while
  // pasting goes ahead.
  if (ids.length > 0 || item.targets === 'none') return item.clickFn(ids, row)
  return message.warning(t('arrange.selectNodeFirst', { action: getMenuItemTitle(item, row) }))
}
