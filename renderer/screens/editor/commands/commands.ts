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

const isOutOfFlow = ({ isModule, isBusy }: EditorState) => isModule || isBusy

const cannotStart = ({ mode, multiSelect, row }: EditorState) =>
  mode !== 'free' || multiSelect || !row || Boolean(row.disabled)

const starting = {
  show: ({ mode }) => mode === 'free',
  disable: isOutOfFlow,
  refusal: 'arrange.alreadyRunningOrDebugging',
} satisfies Partial<Command>

const refusalBesideRun =
  (usual: TextKey) =>
  ({ mode }: EditorState) =>
    mode === 'free' ? usual : starting.refusal

const stepping = {
  show: ({ mode }) => mode === 'debug',
  disable: ({ isBreak }) => !isBreak,
  refusal: ({ mode }) => (mode === 'debug' ? 'arrange.debuggerIsMoving' : 'arrange.startDebugModeFirst'),
  tool: { group: 'run', isNamed: true },
} satisfies Partial<Command>

const capturing = {
  tool: { group: 'capture', isNamed: true, yieldsName: ({ mode }) => mode === 'debug' },
} satisfies Partial<Command>

/** A click on these buttons leaves the flow's keys in force. */
const selecting = { group: 'selection', class: 'editor-tool' } as const

function releaseGroups(row?: FlowRow): void {
  const flow = useFlowStore()
  const ids = row ? [row.id] : tickedIds()
  const markers = ids.filter((id) => isGroupKey(flow.nodes[flow.indexOfNode(id)]?.key ?? ''))
  if (markers.length > 0) ungroupAtoms(markers)
  else void message.warning(t('arrange.selectGroupFirst'))
}

/** Each has the keys that stand under its name in one of the tables of shortcuts. */
const table = {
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
    disable: isOutOfFlow,
    clickFn: () => useFlowStore().toggleMultiSelect(),
    tool: { ...selecting, isPressed: ({ multiSelect }) => multiSelect },
  },
  runHere: {
    title: 'runFromHere',
    icon: 'tools-run',
    disable: (state) => cannotStart(state) || state.row?.level !== 1,
    refusal: refusalBesideRun('arrange.cannotRunFromHere'),
    targets: 'row',
    clickFn: runFromNode,
    menu: 'run',
  },
  runDebug: {
    title: 'runDebug',
    icon: 'tools-debug',
    rowIcon: 'tools-run',
    disable: (state) => cannotStart(state) || isGroupKey(state.row?.key ?? ''),
    refusal: refusalBesideRun('arrange.runDebugDisabledTip'),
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
    disable: isOutOfFlow,
    targets: 'selection',
    clickFn: groupAtoms,
    tool: selecting,
    menu: 'group',
  },
  unGroup: {
    title: 'releaseGrouping',
    icon: 'tools-un-group',
    disable: (state) => isOutOfFlow(state) || Boolean(state.row && !isGroupKey(state.row.key)),
    refusal: 'arrange.ungroupDisabledTip',
    clickFn: (_, row) => releaseGroups(row),
    tool: selecting,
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
    ...capturing,
    title: 'smartRecording',
    icon: 'tools-record',
    disable: ({ isRunning, isModule, isBusy }) => isRunning || isModule || isBusy,
    refusal: 'arrange.stopRunningOrDebugFirst',
    clickFn: openRecorderWindows,
  },
  dataCrawling: {
    ...capturing,
    title: 'dataScraping',
    icon: 'tools-data-pick',
    // A module uses what was scraped, too: it stands in the library of elements.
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
    ...starting,
    title: 'debug',
    icon: 'tools-debug',
    clickFn: () => saveAndStart(() => useEditorRunStore().startDebug()),
    tool: { group: 'run', isNamed: true },
  },
  continueDebug: {
    ...stepping,
    title: 'debuggingContinues',
    icon: 'tools-debug-continue',
    clickFn: () => handOverAndGoOn(useRunningStore().continueDebug),
  },
  nextDebug: {
    ...stepping,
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
    ...starting,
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
  /** Its keys, if the user can choose them. */
  hotkey?: ShortcutAction
  /** Keys that act in the flow only. */
  flowKeys?: string
}

/** All that the user can do with the open robot, in the order in which the toolbar and the rows' menus show it. */
export const commands: readonly KeyedCommand[] = Object.entries<Command>(table).map(([name, command]) => ({
  name,
  command,
  hotkey: isShortcutAction(name) ? name : undefined,
  flowKeys: fixedKeys[name],
}))
