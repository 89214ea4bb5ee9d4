import type { FlowRow } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { getTargetNodeIds } from '@/automation/project/editing/selection'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import { message } from '@/ui'
import type { EditorState } from './editor-state'

type Rule<Result> = (state: EditorState) => Result

/** Groups of buttons at the left and at the right end of the toolbar. Dividing lines separate the groups. */
export const toolGroups = {
  left: ['history', 'selection', 'capture'],
  right: ['run', 'store'],
} as const

export const menuSections = ['run', 'clipboard', 'group', 'delete'] as const

interface Tool {
  group: (typeof toolGroups)[keyof typeof toolGroups][number]
  /** Size of the icon in pixels. */
  size?: string
  /** Whether the button shows its title beside the icon. */
  hasVisibleTitle?: boolean
  /**
   * With this rule, the title is hidden in windows narrower than 1040 pixels. While the rule returns true,
   * the title is already hidden below 1500 pixels.
   */
  hidesTitleEarly?: Rule<boolean>
  class?: string
  isPressed?: Rule<boolean>
}

type MenuSection = (typeof menuSections)[number]

/**
 * An action that the user can perform in the editor, with its place in the toolbar and in the context menu.
 */
export type Command = {
  title: TextKey | Rule<TextKey>
  icon: string
  show?: Rule<boolean>
  disable?: Rule<boolean>
  /** Warning for a user who presses the shortcut while the command is hidden or disabled. */
  unavailableWarning?: TextKey | Rule<TextKey>
  /**
   * Whether the command changes all selected rows or a single row. Undefined for commands that need no row.
   */
  targets?: 'selection' | 'row'
  /**
   * Whether to ignore the command if the user repeats it within 1.5 seconds, for example by holding down a
   * key.
   */
  ignoresRepeats?: boolean | (() => boolean)
  clickFn: (ids: string[], row?: FlowRow) => unknown
  /** Icon for a button in each row that runs this command. Without an icon, the rows have no such button. */
  rowIcon?: string
} & ({ tool: Tool; menu?: MenuSection } | { tool?: undefined; menu: MenuSection | 'keys only' })

/**
 * Where the user has started a command. `action` means a button in a row: the command then applies to the
 * block of this row, even if other rows are selected.
 */
export type CommandSource = 'toolbar' | 'contextMenu' | 'action'

const translate = (text: TextKey | Rule<TextKey>, state: EditorState) =>
  t(typeof text === 'function' ? text(state) : text)

export const getCommandTitle = ({ title }: Command, state: EditorState) => translate(title, state)

export const isCommandVisible = ({ show }: Command, state: EditorState) => show?.(state) ?? true
export const isCommandDisabled = ({ disable }: Command, state: EditorState) => disable?.(state) ?? false

export const isCommandAvailable = (command: Command, state: EditorState) =>
  isCommandVisible(command, state) && !isCommandDisabled(command, state)

/**
 * Returns the ids of the ticked rows in multi-select mode. Otherwise returns the selected rows, or else the
 * active row.
 */
export function getSelectedNodeIds(): string[] {
  const flow = useFlowStore()
  return flow.multiSelect ? [...flow.selectedAtomIds] : getTargetNodeIds()
}

function targetsOf({ targets }: Command, source: CommandSource, row?: FlowRow): string[] {
  if (row && targets === 'row') return [row.id]
  return row && source === 'action' ? useFlowStore().getBlockNodeIds(row.id) : getSelectedNodeIds()
}

/** Runs a command. If the command is not available, or if no row is selected, shows a warning instead. */
export function runCommand(command: Command, state: EditorState, source: CommandSource): unknown {
  if (!isCommandAvailable(command, state)) {
    return command.unavailableWarning && message.warning(translate(command.unavailableWarning, state))
  }
  const ids = command.targets ? targetsOf(command, source, state.row) : []
  if (ids.length > 0 || !command.targets) return command.clickFn(ids, state.row)
  return message.warning(t('arrange.selectNodeFirst', { action: getCommandTitle(command, state) }))
}
