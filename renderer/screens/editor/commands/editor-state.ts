import type { FlowRow } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { useRunningStore, type RunStatus } from '@/automation/run/running-store'

export interface EditorState {
  /** What is running at the moment, for example a debug run. `free` means that no robot is running. */
  mode: RunStatus
  /** Whether a run or debug run that was started in the editor is in progress. */
  isRunning: boolean
  isBreak: boolean
  canUndo: boolean
  canRestore: boolean
  /** Whether the active tab shows a Python module instead of a flow. */
  isModule: boolean
  /** Whether the flow or Python module in the active tab is still loading, or could not be loaded. */
  isNotLoaded: boolean
  multiSelect: boolean
  /**
   * The row of the flow to which a command applies: the row whose menu or button the user has clicked, or the
   * active row if the user has pressed a shortcut. Undefined for a toolbar button.
   */
  row?: FlowRow
}

/**
 * Returns the values that decide which commands are available. They are getters, so that a Vue component that
 * displays a command is rendered again only if a value changes that this command needs.
 */
export const getEditorStateForCommands = (row?: FlowRow): EditorState => ({
  row,
  get mode() {
    return useRunningStore().running
  },
  get isRunning() {
    return useRunningStore().isEditorRun
  },
  get isBreak() {
    return useRunningStore().debugData.atomId !== undefined
  },
  get canUndo() {
    return useProjectDocStore().canUndo
  },
  get canRestore() {
    return useProjectDocStore().canRestore
  },
  get isModule() {
    return useProcessStore().activeProcess?.resourceCategory === 'module'
  },
  get isNotLoaded() {
    return useProcessStore().operationDisabled
  },
  get multiSelect() {
    return useFlowStore().multiSelect
  },
})
