import type { FlowRow } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { getTargetNodeIds } from '@/automation/project/editing/selection'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import { message } from '@/ui'
import type { EditorState } from './editor-state'

type Rule<Answer> = (state: EditorState) => Answer

/** The toolbar's two ends, each in groups that a line parts. */
export const toolGroups = {
  left: ['history', 'selection', 'capture'],
  right: ['run', 'store'],
} as const

export const menuSections = ['run', 'clipboard', 'group', 'delete'] as const

interface Tool {
  group: (typeof toolGroups)[keyof typeof toolGroups][number]
  /** The icon's, in pixels. */
  size?: string
  /** The title stands beside the icon. */
  isNamed?: boolean
  /** In a small window the title goes, or it would push the last tools out. */
  yieldsName?: Rule<boolean>
  class?: string
  isPressed?: Rule<boolean>
}

type MenuSection = (typeof menuSections)[number]

/** Something that the user can do with the open robot, and where it is offered. */
export type Command = {
  title: TextKey | Rule<TextKey>
  icon: string
  show?: Rule<boolean>
  disable?: Rule<boolean>
  /** The warning for its keys while it is hidden or disabled. */
  refusal?: TextKey | Rule<TextKey>
  /** What it works on, if anything. */
  targets?: 'selection' | 'row'
  /** A key that is held down or pressed again at once counts once. */
  ignoresRepeats?: boolean | (() => boolean)
  clickFn: (ids: string[], row?: FlowRow) => unknown
  /** The icon of its own button on each row. */
  rowIcon?: string
} & ({ tool: Tool; menu?: MenuSection } | { tool?: undefined; menu: MenuSection | 'keys only' })

/** A row's own buttons work on its block, whatever is selected. */
export type CommandSource = 'toolbar' | 'contextMenu' | 'action'

const textOf = (text: TextKey | Rule<TextKey>, state: EditorState) =>
  t(typeof text === 'function' ? text(state) : text)

export const titleOf = ({ title }: Command, state: EditorState) => textOf(title, state)

export const isShown = ({ show }: Command, state: EditorState) => show?.(state) ?? true
export const isDisabled = ({ disable }: Command, state: EditorState) => disable?.(state) ?? false

export const isAvailable = (command: Command, state: EditorState) =>
  isShown(command, state) && !isDisabled(command, state)

/** While several rows can be ticked, only the ticks count. */
export function tickedIds(): string[] {
  const flow = useFlowStore()
  return flow.multiSelect ? [...flow.selectedAtomIds] : getTargetNodeIds()
}

function targetsOf({ targets }: Command, source: CommandSource, row?: FlowRow): string[] {
  if (row && targets === 'row') return [row.id]
  return row && source === 'action' ? useFlowStore().getBlockNodeIds(row.id) : tickedIds()
}

/** Does what the command is for, or says why not. */
export function runCommand(command: Command, state: EditorState, source: CommandSource): unknown {
  if (!isAvailable(command, state)) {
    return command.refusal && message.warning(textOf(command.refusal, state))
  }
  const ids = command.targets ? targetsOf(command, source, state.row) : []
  if (ids.length > 0 || !command.targets) return command.clickFn(ids, state.row)
  return message.warning(t('arrange.selectNodeFirst', { action: titleOf(command, state) }))
}
