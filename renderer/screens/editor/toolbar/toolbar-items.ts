/*
 * Describes the buttons of the editor toolbar as data: titles, icons, shortcuts, rules for showing
 * and disabling them, and click actions. Most rules depend only on the `ToolbarState` passed in,
 * while the actions fetch their stores when clicked. Rules common to several buttons sit in
 * partial items such as `starting` and `stepping`, which are spread first so that a button can
 * override them. Starting and publishing both save first, then check that the same project is
 * still open. `toolbarItems` fixes the order, while `backItem` is built by the caller, who
 * supplies the function for leaving.
 */
import { useAppConfigStore } from '@/app/app-config'
import { scrapeIntoNewAtom } from '@/automation/atoms/form/parameter-picks'
import { isGroupKey } from '@/automation/flow/blocks'
import { announce } from '@/automation/project/document/document-events'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { useEditorRunStore } from '@/automation/project/editing/editor-run-store'
import { groupAtoms } from '@/automation/project/editing/insertion'
import { ungroupAtoms } from '@/automation/project/editing/removal'
import { getTargetNodeIds } from '@/automation/project/editing/selection'
import { useRunningStore } from '@/automation/run/running-store'
import { t } from '@/foundation/i18n/i18n'
import { componentPublishModal } from '@/screens/components/component-drawers'
import { publishRobot } from '@/screens/robots/publish/publish-robot'
import { message } from '@/ui'
import { saveRobot } from '../save-robot'
import { openRecorderWindows } from '../recording/recorder-windows'
import {
  isComponentSettingOpen,
  SETTING_TOGGLE_CLASS,
  toggleComponentSetting,
} from '../right-panel/component-setting-drawer'
import type { ToolbarItem } from './tool'

/**
 * In multi-select mode the ids are copied into a new array, so later changes to the selection
 * don't affect the list being worked on.
 */
function selectedIds(): string[] {
  const flow = useFlowStore()
  return flow.multiSelect ? [...flow.selectedAtomIds] : getTargetNodeIds()
}

function groupSelection(): void {
  const ids = selectedIds()
  if (ids.length > 0) void groupAtoms(ids)
  else void message.warning(t('arrange.selectNodeFirst', { action: t('group') }))
}

function releaseGroups(): void {
  const flow = useFlowStore()
  // Keeps only the markers of groups, so ordinary rows in the selection are ignored. An id without
  // a row counts as an empty key instead of causing an error.
  const markers = selectedIds().filter((id) => isGroupKey(flow.nodes[flow.indexOfNode(id)]?.key ?? ''))
  if (markers.length > 0) ungroupAtoms(markers)
  else void message.warning(t('arrange.selectGroupFirst'))
}

/** What was typed since the last press is still to be saved; a save under way takes it along. */
function hasNothingNew(): boolean {
  // Must come before `hasUnsaved` is read, so that text handed over in response already counts as
  // unsaved.
  announce('hand-over-typing')
  return !useSavingStore().hasUnsaved
}

async function save(): Promise<void> {
  if (await saveRobot()) void message.success(t('common.saveSuccess'))
  else void message.error(t('common.saveFailed'))
}

/**
 * Takes the start as a function, because it may run only after the save. It is skipped if the save
 * fails, the project is no longer open or a run has begun in the meantime.
 */
async function saveAndStart(start: () => unknown): Promise<void> {
  const isStillOpen = useProcessStore().stillOpen()
  // The other of the two start buttons may have been pressed during the save.
  if ((await saveRobot()) && isStillOpen() && useRunningStore().running === 'free') await start()
}

async function saveAndPublish(): Promise<void> {
  const process = useProcessStore()
  // Created before the save, so that the later calls can tell whether the project open now is
  // still this one.
  const isStillOpen = process.stillOpen()
  if (!(await saveRobot()) || !isStillOpen()) return
  const { id } = process.project
  // Called back from publishing, possibly long after the save, so it checks again that the project
  // is open. Otherwise the new name could end up on another robot. A missing or empty name changes
  // nothing.
  function takeName(name?: string): void {
    if (name && isStillOpen()) process.setProject({ ...process.project, name })
  }
  // Offline, a component goes into a file as a robot does.
  if (!process.isComponent || useAppConfigStore().appInfo.offline) await publishRobot(id, takeName)
  else await componentPublishModal.open({ componentId: id, onRefresh: takeName })
}

/**
 * Shared by the two start buttons. They disappear as soon as the status is no longer `free`, and
 * from then on their shortcuts show the refusal.
 */
const starting = {
  isNamed: true,
  show: ({ status }) => status === 'free',
  disable: ({ isModule, isBusy }) => isModule || isBusy,
  refusal: 'arrange.alreadyRunningOrDebugging',
} satisfies Partial<ToolbarItem>

/**
 * Shared by the buttons that move the debugger. They appear in debug mode but work only while the
 * run is halted at a break.
 */
const stepping = {
  isNamed: true,
  show: ({ status }) => status === 'debug',
  disable: ({ isBreak }) => !isBreak,
  // Tells apart the two reasons for a refusal: in debug mode the button is disabled because the
  // run isn't halted, and in any other status it is hidden because no debugging has started.
  refusal: ({ status }) => (status === 'debug' ? 'arrange.debuggerIsMoving' : 'arrange.startDebugModeFirst'),
} satisfies Partial<ToolbarItem>

const editingFlow = {
  class: 'editor-tool',
  disable: ({ isModule, isBusy }) => isModule || isBusy,
} satisfies Partial<ToolbarItem>

const capturing = {
  isNamed: true,
  yieldsName: ({ status }) => status === 'debug',
  disable: ({ isRunning, isModule, isBusy }) => isRunning || isModule || isBusy,
} satisfies Partial<ToolbarItem>

export const backItem = (leave: () => Promise<void>): ToolbarItem => ({
  title: 'goBack',
  icon: 'chevron-left',
  disable: ({ isRunning }) => isRunning,
  clickFn: leave,
})

const undo: ToolbarItem = {
  title: 'undo',
  icon: 'tools-undo',
  hotkey: 'undo',
  disable: ({ isRunning, canUndo, isModule }) => isRunning || !canUndo || isModule,
  refusal: 'arrange.undoUnavailable',
  clickFn: () => useProjectDocStore().undo(),
}

const redo: ToolbarItem = {
  title: 'redo',
  icon: 'tools-recover',
  hotkey: 'redo',
  disable: ({ isRunning, canRestore, isModule }) => isRunning || !canRestore || isModule,
  refusal: 'arrange.redoUnavailable',
  clickFn: () => useProjectDocStore().redo(),
}

const multiSelect: ToolbarItem = {
  ...editingFlow,
  // The title names what the next click does, so it reads `deselect` while the mode is on.
  title: (state) => (state.multiSelect ? 'deselect' : 'multiSelect'),
  icon: 'tools-multi-select',
  isPressed: (state) => state.multiSelect,
  clickFn: () => useFlowStore().toggleMultiSelect(),
}

const group: ToolbarItem = { ...editingFlow, title: 'group', icon: 'tools-group', clickFn: groupSelection }

const ungroup: ToolbarItem = {
  ...editingFlow,
  title: 'releaseGrouping',
  icon: 'tools-un-group',
  clickFn: releaseGroups,
}

const dataCrawling: ToolbarItem = {
  ...capturing,
  title: 'dataScraping',
  icon: 'tools-data-pick',
  clickFn: scrapeIntoNewAtom,
}

const intelligentRecording: ToolbarItem = {
  ...capturing,
  title: 'smartRecording',
  icon: 'tools-record',
  refusal: 'arrange.stopRunningOrDebugFirst',
  clickFn: openRecorderWindows,
}

const customComponentSetting: ToolbarItem = {
  title: 'components.customComponentSetting',
  icon: 'tools-custom-comp-setting',
  isNamed: true,
  yieldsName: () => true,
  class: SETTING_TOGGLE_CLASS,
  // Reads the store directly, because `ToolbarState` doesn't tell whether the project is a
  // component.
  show: () => useProcessStore().isComponent,
  isPressed: () => isComponentSettingOpen.value,
  clickFn: toggleComponentSetting,
}

const debug: ToolbarItem = {
  ...starting,
  title: 'debug',
  icon: 'tools-debug',
  hotkey: 'debug',
  clickFn: () => saveAndStart(() => useEditorRunStore().startDebug()),
}

const debugContinue: ToolbarItem = {
  ...stepping,
  title: 'debuggingContinues',
  icon: 'tools-debug-continue',
  hotkey: 'continueDebug',
  clickFn: () => useRunningStore().continueDebug(),
}

const debugNextStep: ToolbarItem = {
  ...stepping,
  title: 'debuggingNext',
  icon: 'tools-debug-next-step',
  hotkey: 'nextDebug',
  clickFn: () => useRunningStore().nextStepDebug(),
}

/**
 * Shown for runs and debug runs alike. Since repeats are ignored, a second press within 1500 ms
 * does nothing, even if the run has already ended. Otherwise that press would bring up the warning
 * that there is nothing to stop.
 */
const stop: ToolbarItem = {
  title: 'stop',
  icon: 'tools-stop',
  isNamed: true,
  class: 'text-error',
  hotkey: 'stopRun',
  show: ({ isRunning }) => isRunning,
  refusal: 'arrange.nothingToStop',
  ignoresRepeats: true,
  clickFn: () => useRunningStore().stop(useProcessStore().project.id),
}

/**
 * A quick second press is dropped before the rules are checked, so a double press of the shortcut
 * doesn't warn that the robot is already running.
 */
const run: ToolbarItem = {
  ...starting,
  title: 'run',
  icon: 'tools-run',
  class: 'editor-main-tool',
  hotkey: 'run',
  ignoresRepeats: true,
  clickFn: () => saveAndStart(() => useEditorRunStore().startRun()),
}

/**
 * A repeated press is ignored only while nothing new has been typed. If there is new text and no
 * save is running, even a press 200 ms after the last one saves again.
 */
const saveItem: ToolbarItem = {
  title: 'save',
  icon: 'tools-save',
  isNamed: true,
  hotkey: 'save',
  disable: ({ isBusy, isRunning }) => isBusy || isRunning,
  // `isBusy` is checked first, so if the flow is not loaded and a run is going on, the warning is
  // about loading.
  refusal: ({ isBusy }) =>
    isBusy ? 'arrange.cannotSaveBeforeLoaded' : 'arrange.cannotSaveWhileRunningOrDebug',
  ignoresRepeats: hasNothingNew,
  clickFn: save,
}

const publish: ToolbarItem = {
  title: 'release',
  icon: 'tools-publish',
  isNamed: true,
  disable: ({ isRunning }) => isRunning,
  clickFn: saveAndPublish,
}

/** The two ends of the bar, each in groups that a line parts. */
export const toolbarItems: Record<'left' | 'right', ToolbarItem[][]> = {
  left: [
    [undo, redo],
    [multiSelect, group, ungroup],
    [intelligentRecording, dataCrawling, customComponentSetting],
  ],
  right: [
    [debug, debugContinue, debugNextStep, stop, run],
    [saveItem, publish],
  ],
}
