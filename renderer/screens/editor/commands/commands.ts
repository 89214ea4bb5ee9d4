import { scrapeIntoNewAtom } from '@/automation/atoms/form/parameter-picks'
import { isGroupKey } from '@/automation/flow/blocks'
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
import { openRecorderWindows } from '../recording/recorder-windows'
import {
  isComponentSettingOpen,
  SETTING_TOGGLE_CLASS,
  toggleComponentSetting,
} from '../right-panel/component-setting-drawer'
import { tickedIds, type Command } from './command'
import type { EditorState } from './editor-state'
import { handOverAndGoOn, hasNothingNew, save, saveAndPublish, saveAndStart } from './saving-commands'

const isFlowUnavailable = ({ isModule, isBusy }: EditorState) => isModule || isBusy

const cannotStart = ({ mode, multiSelect, row }: EditorState) =>
  mode !== 'free' || multiSelect || !row || Boolean(row.disabled)

const startDefaults = {
  show: ({ mode }) => mode === 'free',
  disable: isFlowUnavailable,
  refusal: 'arrange.alreadyRunningOrDebugging',
} satisfies Partial<Command>

const refusalUnlessRunning =
  (usual: TextKey) =>
  ({ mode }: EditorState) =>
    mode === 'free' ? usual : startDefaults.refusal

const stepDefaults = {
  show: ({ mode }) => mode === 'debug',
  disable: ({ isBreak }) => !isBreak,
  refusal: ({ mode }) => (mode === 'debug' ? 'arrange.debuggerIsMoving' : 'arrange.startDebugModeFirst'),
  tool: { group: 'run', isNamed: true },
} satisfies Partial<Command>

const captureDefaults = {
  tool: { group: 'capture', isNamed: true, yieldsName: ({ mode }) => mode === 'debug' },
} satisfies Partial<Command>

/** After a click on a button with the class `editor-tool`, the shortcuts of the flow still work. */
const selectionTool = { group: 'selection', class: 'editor-tool' } as const

function releaseGroups(row?: FlowRow): void {
  const flow = useFlowStore()
  const ids = row ? [row.id] : tickedIds()
  const markers = ids.filter((id) => isGroupKey(flow.nodes[flow.indexOfNode(id)]?.key ?? ''))
  if (markers.length > 0) ungroupAtoms(markers)
  else void message.warning(t('arrange.selectGroupFirst'))
}

/** All commands by name. `defaultShortcuts` and `menuShortcuts` use the same names for the shortcuts. */
const commandTable = {
  undo: {
    title: 'undo',
    icon: 'tools-undo',
    disable: ({ isRunning, canUndo, isModule }) => isRunning || !canUndo || isModule,
    refusal: 'arrange.undoUnavailable',
    clickFn: () => useProjectDocStore().undo(),
    tool: { group: 'history' },
  },
  redo: {
    title: 'redo',
    icon: 'tools-recover',
    disable: ({ isRunning, canRestore, isModule }) => isRunning || !canRestore || isModule,
    refusal: 'arrange.redoUnavailable',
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
    disable: (state) => cannotStart(state) || state.row?.level !== 1,
    refusal: refusalUnlessRunning('arrange.cannotRunFromHere'),
    targets: 'row',
    clickFn: runFromNode,
    menu: 'run',
  },
  runDebug: {
    title: 'runDebug',
    icon: 'tools-debug',
    rowIcon: 'tools-run',
    disable: (state) => cannotStart(state) || isGroupKey(state.row?.key ?? ''),
    refusal: refusalUnlessRunning('arrange.runDebugDisabledTip'),
    targets: 'selection',
    clickFn: runSelection,
    menu: 'run',
  },
  enableToggle: {
    title: ({ row }) => (row?.disabled ? 'enableAtom' : 'disableAtom'),
    icon: 'tools-disabled',
    targets: 'selection',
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
    disable: ({ multiSelect }) => multiSelect,
    refusal: 'arrange.pasteDisabledTip',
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
    disable: (state) => isFlowUnavailable(state) || Boolean(state.row && !isGroupKey(state.row.key)),
    refusal: 'arrange.ungroupDisabledTip',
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
    disable: ({ isRunning, isModule, isBusy }) => isRunning || isModule || isBusy,
    refusal: 'arrange.stopRunningOrDebugFirst',
    clickFn: openRecorderWindows,
  },
  dataCrawling: {
    ...captureDefaults,
    title: 'dataScraping',
    icon: 'tools-data-pick',
    // Data scraping is also possible in a Python module, because its code can use the scraped data, which is
    // stored as an element.
    disable: ({ isRunning, isModule, isBusy }) =>
      isRunning || (isBusy && !isModule) || usePickStore().isDataPicking,
    clickFn: scrapeIntoNewAtom,
  },
  customComponentSetting: {
    title: 'components.customComponentSetting',
    icon: 'tools-custom-comp-setting',
    show: () => useProcessStore().isComponent,
    clickFn: toggleComponentSetting,
    tool: {
      group: 'capture',
      isNamed: true,
      yieldsName: () => true,
      class: SETTING_TOGGLE_CLASS,
      isPressed: () => isComponentSettingOpen.value,
    },
  },

  debug: {
    ...startDefaults,
    title: 'debug',
    icon: 'tools-debug',
    clickFn: () => saveAndStart(() => useEditorRunStore().startDebug()),
    tool: { group: 'run', isNamed: true },
  },
  continueDebug: {
    ...stepDefaults,
    title: 'debuggingContinues',
    icon: 'tools-debug-continue',
    clickFn: () => handOverAndGoOn(useRunningStore().continueDebug),
  },
  nextDebug: {
    ...stepDefaults,
    title: 'debuggingNext',
    icon: 'tools-debug-next-step',
    clickFn: () => handOverAndGoOn(useRunningStore().nextStepDebug),
  },
  stopRun: {
    title: 'stop',
    icon: 'tools-stop',
    show: ({ isRunning }) => isRunning,
    refusal: 'arrange.nothingToStop',
    ignoresRepeats: true,
    clickFn: () => useRunningStore().stopShown(),
    tool: { group: 'run', isNamed: true, class: 'text-[#ec483e]' },
  },
  run: {
    ...startDefaults,
    title: 'run',
    icon: 'tools-run',
    ignoresRepeats: true,
    clickFn: () => saveAndStart(() => useEditorRunStore().startRun()),
    tool: { group: 'run', isNamed: true, class: 'editor-main-tool' },
  },
  save: {
    title: 'save',
    icon: 'tools-save',
    disable: ({ isBusy, isRunning }) => isBusy || isRunning,
    refusal: ({ isBusy }) =>
      isBusy ? 'arrange.cannotSaveBeforeLoaded' : 'arrange.cannotSaveWhileRunningOrDebug',
    ignoresRepeats: hasNothingNew,
    clickFn: save,
    tool: { group: 'store', isNamed: true },
  },
  publish: {
    title: 'release',
    icon: 'tools-publish',
    disable: ({ isRunning }) => isRunning,
    clickFn: saveAndPublish,
    tool: { group: 'store', isNamed: true },
  },
} satisfies Record<ShortcutAction | keyof typeof menuShortcuts, Command> & Record<string, Command>

const fixedKeys: Record<string, string> = menuShortcuts
const isShortcutAction = (name: string): name is ShortcutAction => name in defaultShortcuts

export interface KeyedCommand {
  name: string
  command: Command
  /** Name of the shortcut in the settings, if the user can change the shortcut of this command. */
  hotkey?: ShortcutAction
  /** Fixed shortcut of this command. It works only while the user is working in the flow. */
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
