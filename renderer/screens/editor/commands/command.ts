import type { FlowRow } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { getTargetNodeIds } from '@/automation/project/editing/selection'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import { message } from '@/ui'
import type { EditorState } from './editor-state'

type Rule<Result> = (state: EditorState) => Result

/** Groups of buttons at the left and right end of the toolbar, separated by lines. */
export const toolGroups = {
  left: ['history', 'selection', 'capture'],
  right: ['run', 'store'],
} as const

export const menuSections = ['run', 'clipboard', 'group', 'delete'] as const

interface Tool {
  group: (typeof toolGroups)[keyof typeof toolGroups][number]
  /** Size of the icon in pixels. */
  size?: string
  /** Whether the button displays its title beside the icon. */
  hasVisibleTitle?: boolean
  /**
   * If this function is set, the title is hidden in windows narrower than 1040 pixels. While the function
   * returns true, the title is already hidden below 1500 pixels.
   */
  hidesTitleEarly?: Rule<boolean>
  class?: string
  isPressed?: Rule<boolean>
}

type MenuSection = (typeof menuSections)[number]

/** A command of the editor, such as Copy or Run, with its position in the toolbar and in the context menu. */
export type Command = {
  title: TextKey | Rule<TextKey>
  icon: string
  show?: Rule<boolean>
  disable?: Rule<boolean>
  /** Warning that is displayed if the user presses the shortcut while the command is hidden or disabled. */
  unavailableWarning?: TextKey | Rule<TextKey>
  /**
   * Whether the command applies to all selected rows of the flow, or to a single row. Undefined for commands
   * that don't need a row.
   */
  targets?: 'selection' | 'row'
  /**
   * Whether to ignore the command if the user repeats it within 1.5 seconds, for example by holding down a
   * key.
   */
  ignoresRepeats?: boolean | (() => boolean)
  clickFn: (ids: string[], row?: FlowRow) => unknown
  /** If set, each row of the flow has a button with this icon, which runs the command. */
  rowIcon?: string
} & ({ tool: Tool; menu?: MenuSection } | { tool?: undefined; menu: MenuSection | 'keys only' })

/**
 * Where the user has clicked a command. `action` is a button in a row of the flow. Such a button only applies
 * to its own row or block, even if other rows are selected.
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
 * In multi-select mode, returns the ids of the rows whose checkbox is ticked. In normal mode, returns the ids
 * of the selected rows or, if there are none, the id of the row whose form is open.
 */
export function getSelectedNodeIds(): string[] {
  const flow = useFlowStore()
  return flow.multiSelect ? [...flow.selectedAtomIds] : getTargetNodeIds()
}

function targetsOf({ targets }: Command, source: CommandSource, row?: FlowRow): string[] {
  if (row && targets === 'row') return [row.id]
  return row && source === 'action' ? useFlowStore().getBlockNodeIds(row.id) : getSelectedNodeIds()
}

/**
 * Runs a command of the editor. If the command isn't available, or if it needs a selected row and there is
 * none, shows a warning instead.
 */
export function runCommand(command: Command, state: EditorState, source: CommandSource): unknown {
  if (!isCommandAvailable(command, state)) {
    return command.unavailableWarning && message.warning(translate(command.unavailableWarning, state))
  }
  const ids = command.targets ? targetsOf(command, source, state.row) : []
  if (ids.length > 0 || !command.targets) return command.clickFn(ids, state.row)
  return message.warning(t('arrange.selectNodeFirst', { action: getCommandTitle(command, state) }))
}
