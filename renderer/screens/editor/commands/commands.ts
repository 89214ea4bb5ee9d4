/*
 * Describes what each editor command looks like, when it is available and what it does. The rules
 * in an entry are functions of `EditorState`, so they are evaluated anew whenever a title, a
 * button or a shortcut needs them. `runCommand` in `command.ts` checks `show` and `disable` first,
 * then passes `clickFn` the ids that `targets` asks for, or an empty list if `targets` isn't set.
 * Entries spread shared defaults first, so that their own fields win. The exported list keeps the
 * order of the table and adds the shortcut of each command, so moving an entry here also moves it
 * there.
 */
import { insertDataScrapingAction } from '@/automation/atoms/form/element-parameters'
import { isGroupAction } from '@/automation/flow/blocks'
import type { FlowRow } from '@/automation/flow/flow-node'
import { usePickStore } from '@/automation/picking/pick-store'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { copyAtoms, cutAtoms, pasteAtoms } from '@/automation/project/editing/clipboard'
import { useEditorRunStore } from '@/automation/project/editing/editor-run-store'
import { toggleAtomsEnabled } from '@/automation/project/editing/flags'
import { groupAtoms } from '@/automation/project/editing/insertion'
import { runFromNode, runSelection } from '@/automation/project/editing/partial-runs'
import { deleteAtoms, ungroupAtoms } from '@/automation/project/editing/removal'
import { selectAllNodes } from '@/automation/project/editing/selection'
import { useRunningStore } from '@/automation/run/running-store'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import { defaultShortcuts, menuShortcuts, message, type ShortcutAction } from '@/ui'
import { runRecorder } from '../recording/recorder-windows'
import {
  isComponentDrawerOpen,
  SETTING_TOGGLE_CLASS,
  toggleComponentSettings,
} from '../right-panel/component-setting-drawer'
import { getSelectedNodeIds, type Command } from './command'
import type { EditorState } from './editor-state'
import {
  storeEditsAndContinueRun,
  isEverythingSaved,
  save,
  saveAndPublishRobot,
  saveAndStartRun,
} from './saving-commands'

/**
 * A Python module counts as unavailable even when it has loaded, because the commands that use
 * this rule work on the rows of a flow.
 */
const isFlowUnavailable = ({ isModule, isNotLoaded }: EditorState) => isModule || isNotLoaded

/**
 * Without a row there is nowhere to start, so this is also true for a state that was created
 * without one. Callers can rely on `row` being set once this has returned false.
 */
const cannotStart = ({ mode, multiSelect, row }: EditorState) =>
  mode !== 'free' || multiSelect || !row || Boolean(row.disabled)

/**
 * `satisfies` keeps `unavailableWarning` typed as a plain text key. With a `Partial<Command>`
 * annotation it could also be a function, and `refusalUnlessRunning` could no longer return it as
 * a key.
 */
const startDefaults = {
  show: ({ mode }) => mode === 'free',
  disable: isFlowUnavailable,
  unavailableWarning: 'arrange.alreadyRunningOrDebugging',
} satisfies Partial<Command>

/**
 * Takes the usual warning when the table is built, and picks the text only when the warning is
 * shown. In mode `free` the reason lies in the row or selection, so the usual text appears. In any
 * other mode, such as `debug`, the run itself is the reason.
 */
const refusalUnlessRunning =
  (usual: TextKey) =>
  ({ mode }: EditorState) =>
    mode === 'free' ? usual : startDefaults.unavailableWarning

/**
 * Shared by the two commands that move a paused debug run forward.
 */
const stepDefaults = {
  show: ({ mode }) => mode === 'debug',
  // `isBreak` is true only while the debug data names an action. Between two stops the buttons
  // therefore stay visible but disabled, and can't send a second step while the first is still
  // under way.
  disable: ({ isBreak }) => !isBreak,
  // In mode `debug` the command can only be unavailable because the run isn't paused. In the other
  // modes it is hidden, and the shortcut leads to the second text.
  unavailableWarning: ({ mode }) =>
    mode === 'debug' ? 'arrange.debuggerIsMoving' : 'arrange.startDebugModeFirst',
  tool: { group: 'run', hasVisibleTitle: true },
} satisfies Partial<Command>

/**
 * The step buttons appear during a debug run, and the titles of the capture buttons then give way
 * below 1500 instead of 1040 pixels.
 */
const captureDefaults = {
  tool: { group: 'capture', hasVisibleTitle: true, hidesTitleEarly: ({ mode }) => mode === 'debug' },
} satisfies Partial<Command>

/**
 * Buttons with the class `editor-tool` count as part of the flow. So the keyboard shortcuts of the flow still
 * work after a click on such a button.
 */
const selectionTool = { group: 'selection', class: 'editor-tool' } as const

/**
 * A given row takes precedence over the selection, so a click in the menu of one group leaves
 * other selected groups alone.
 */
function releaseGroups(row?: FlowRow): void {
  const flow = useFlowStore()
  const ids = row ? [row.id] : getSelectedNodeIds()
  // Drops everything that isn't a group action. If the selection is an ordinary action and a group
  // action, only the id of the latter reaches `ungroupAtoms`. An id without a node falls back to
  // an empty key instead of throwing.
  const markers = ids.filter((id) => isGroupAction(flow.nodes[flow.indexOfNode(id)]?.key ?? ''))
  if (markers.length > 0) ungroupAtoms(markers)
  else void message.warning(t('arrange.selectGroupFirst'))
}

/**
 * All commands of the editor by name. The lists of keyboard shortcuts, `defaultShortcuts` and
 * `menuShortcuts`, use the same names.
 */
const commandTable = {
  undo: {
    title: 'undo',
    icon: 'tools-undo',
    disable: ({ isRunning, canUndo, isModule }) => isRunning || !canUndo || isModule,
    unavailableWarning: 'arrange.undoUnavailable',
    // The store is looked up on each click, not when this module is loaded, because Pinia may not
    // be installed yet at that time. The other entries do the same.
    clickFn: () => useProjectDocStore().undo(),
    tool: { group: 'history' },
  },
  redo: {
    title: 'redo',
    icon: 'tools-recover',
    disable: ({ isRunning, canRestore, isModule }) => isRunning || !canRestore || isModule,
    unavailableWarning: 'arrange.redoUnavailable',
    clickFn: () => useProjectDocStore().redo(),
    tool: { group: 'history' },
  },
  multiSelect: {
    title: ({ multiSelect }) => (multiSelect ? 'deselect' : 'multiSelect'),
    icon: 'tools-multi-select',
    disable: isFlowUnavailable,
    clickFn: () => useFlowStore().toggleMultiSelect(),
    tool: { ...selectionTool, isPressed: ({ multiSelect }) => multiSelect },
  },
  runHere: {
    title: 'runFromHere',
    icon: 'tools-run',
    // Only rows at level 1 qualify, so an action nested in a block is refused. The level is
    // compared only after `cannotStart` has made sure that there is a row.
    disable: (state) => cannotStart(state) || state.row?.level !== 1,
    unavailableWarning: refusalUnlessRunning('arrange.cannotRunFromHere'),
    targets: 'row',
    clickFn: runFromNode,
    menu: 'run',
  },
  runDebug: {
    title: 'runDebug',
    icon: 'tools-debug',
    rowIcon: 'tools-run',
    disable: (state) => cannotStart(state) || isGroupAction(state.row?.key ?? ''),
    unavailableWarning: refusalUnlessRunning('arrange.runDebugDisabledTip'),
    targets: 'selection',
    clickFn: runSelection,
    menu: 'run',
  },
  enableToggle: {
    title: ({ row }) => (row?.disabled ? 'enableAtom' : 'disableAtom'),
    icon: 'tools-disabled',
    targets: 'selection',
    // The default applies when the state has no row, as with a shortcut or button outside a row.
    // `ids` isn't empty then, because `runCommand` refuses commands with `targets` when nothing is
    // selected.
    clickFn(ids, row = useFlowStore().rowOf(ids[0] ?? '')) {
      if (row) toggleAtomsEnabled(ids, row)
    },
    menu: 'run',
  },
  copy: {
    title: 'copy',
    icon: 'tools-copy',
    targets: 'selection',
    clickFn: copyAtoms,
    menu: 'clipboard',
  },
  cut: { title: 'cut', icon: 'tools-cut', targets: 'selection', clickFn: cutAtoms, menu: 'clipboard' },
  paste: {
    title: 'paste',
    icon: 'tools-paste',
    // There is no `targets` here, so pasting also works when no row is selected, for example in an
    // empty flow.
    disable: ({ multiSelect }) => multiSelect,
    unavailableWarning: 'arrange.pasteDisabledTip',
    clickFn: pasteAtoms,
    menu: 'clipboard',
  },
  mergeGroup: {
    title: 'group',
    icon: 'tools-group',
    disable: isFlowUnavailable,
    targets: 'selection',
    clickFn: groupAtoms,
    tool: selectionTool,
    menu: 'group',
  },
  unGroup: {
    title: 'releaseGrouping',
    icon: 'tools-un-group',
    // Without a row the command stays enabled even if no group is selected. `releaseGroups` then
    // checks the selection and shows its own warning.
    disable: (state) => isFlowUnavailable(state) || Boolean(state.row && !isGroupAction(state.row.key)),
    unavailableWarning: 'arrange.ungroupDisabledTip',
    // The first argument is always empty, because the command has no `targets`. `releaseGroups`
    // finds the ids itself.
    clickFn: (_, row) => releaseGroups(row),
    tool: selectionTool,
    menu: 'group',
  },
  deleteNode: {
    title: 'deleteNode',
    icon: 'atom-delete',
    rowIcon: 'atom-delete',
    targets: 'selection',
    clickFn: deleteAtoms,
    menu: 'delete',
  },
  selectAll: { title: 'selectAll', icon: '', clickFn: selectAllNodes, menu: 'keys only' },

  intelligentRecording: {
    ...captureDefaults,
    title: 'smartRecording',
    icon: 'tools-record',
    disable: ({ isRunning, isModule, isNotLoaded }) => isRunning || isModule || isNotLoaded,
    unavailableWarning: 'arrange.stopRunningOrDebugFirst',
    clickFn: runRecorder,
  },
  dataCrawling: {
    ...captureDefaults,
    title: 'dataScraping',
    icon: 'tools-data-pick',
    // Don't disable data scraping while a Python module is open. The scraped data is stored as an element,
    // which the Python code can use.
    disable: ({ isRunning, isModule, isNotLoaded }) =>
      isRunning || (isNotLoaded && !isModule) || usePickStore().isDataPicking,
    clickFn: insertDataScrapingAction,
  },
  customComponentSetting: {
    title: 'components.customComponentSetting',
    icon: 'tools-custom-comp-setting',
    show: () => useProcessStore().isComponent,
    clickFn: toggleComponentSettings,
    tool: {
      group: 'capture',
      hasVisibleTitle: true,
      // The title is always hidden below 1500 pixels, not just during a debug run.
      hidesTitleEarly: () => true,
      class: SETTING_TOGGLE_CLASS,
      isPressed: () => isComponentDrawerOpen.value,
    },
  },

  debug: {
    ...startDefaults,
    title: 'debug',
    icon: 'tools-debug',
    // The start is passed as a function, so that `saveAndStartRun` decides when it is called.
    // Calling `startDebug` directly here would start the run before the saving.
    clickFn: () => saveAndStartRun(() => useEditorRunStore().startDebug()),
    tool: { group: 'run', hasVisibleTitle: true },
  },
  continueDebug: {
    ...stepDefaults,
    title: 'debuggingContinues',
    icon: 'tools-debug-continue',
    clickFn: () => storeEditsAndContinueRun(useRunningStore().continueDebug),
  },
  nextDebug: {
    ...stepDefaults,
    title: 'debuggingNext',
    icon: 'tools-debug-next-step',
    clickFn: () => storeEditsAndContinueRun(useRunningStore().nextStepDebug),
  },
  stopRun: {
    title: 'stop',
    icon: 'tools-stop',
    // Uses `isRunning` and not `mode`, so the button appears only for runs that were started in
    // the editor.
    show: ({ isRunning }) => isRunning,
    unavailableWarning: 'arrange.nothingToStop',
    ignoresRepeats: true,
    clickFn: () => useRunningStore().stopCurrentRun(),
    tool: { group: 'run', hasVisibleTitle: true, class: 'text-[#ec483e]' },
  },
  run: {
    ...startDefaults,
    title: 'run',
    icon: 'tools-run',
    ignoresRepeats: true,
    clickFn: () => saveAndStartRun(() => useEditorRunStore().startRun()),
    tool: { group: 'run', hasVisibleTitle: true, class: 'editor-main-tool' },
  },
  save: {
    title: 'save',
    icon: 'tools-save',
    // `isModule` isn't checked, since a Python module can be saved like a flow.
    disable: ({ isNotLoaded, isRunning }) => isNotLoaded || isRunning,
    // If both reasons apply, the one about loading is shown.
    unavailableWarning: ({ isNotLoaded }) =>
      isNotLoaded ? 'arrange.cannotSaveBeforeLoaded' : 'arrange.cannotSaveWhileRunningOrDebug',
    ignoresRepeats: isEverythingSaved,
    clickFn: save,
    tool: { group: 'store', hasVisibleTitle: true },
  },
  publish: {
    title: 'release',
    icon: 'tools-publish',
    disable: ({ isRunning }) => isRunning,
    clickFn: saveAndPublishRobot,
    tool: { group: 'store', hasVisibleTitle: true },
  },
} satisfies Record<ShortcutAction | keyof typeof menuShortcuts, Command> & Record<string, Command>

/**
 * The wider type allows a lookup by any command name. A name without a fixed shortcut gives
 * undefined, which leaves `flowKeys` unset.
 */
const fixedKeys: Record<string, string> = menuShortcuts
const isShortcutAction = (name: string): name is ShortcutAction => name in defaultShortcuts

export interface KeyedCommand {
  name: string
  command: Command
  /** Name of the shortcut in the settings, if the user can change the shortcut of this command. */
  hotkey?: ShortcutAction
  /**
   * Shortcut of this command that the user can't change, such as Ctrl+C. It works only while the user is
   * working in the flow.
   */
  flowKeys?: string
}

/** All commands of the editor, in the order of the toolbar and the context menu. */
export const commands: readonly KeyedCommand[] = Object.entries<Command>(commandTable).map(
  ([name, command]) => ({
    name,
    command,
    hotkey: isShortcutAction(name) ? name : undefined,
    flowKeys: fixedKeys[name],
  }),
)
