import type { FlowRow } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { useRunningStore, type RunStatus } from '@/automation/run/running-store'

export interface EditorState {
  /** Kind of the run in progress. `free` means that no robot is running. */
  mode: RunStatus
  /** Whether a run or debug run that was started in the editor is in progress. */
  isRunning: boolean
  isBreak: boolean
  canUndo: boolean
  canRestore: boolean
  /** Whether the active tab shows a Python module instead of a process. */
  isModule: boolean
  /** Whether the active process or module is still loading, or could not be loaded. */
  isNotLoaded: boolean
  multiSelect: boolean
  /**
   * The row whose menu or button is used, or the active row for a shortcut. Undefined for a toolbar button.
   */
  row?: FlowRow
}

/**
 * Returns the state that decides which commands are available. Each value is read only when a command needs
 * it. So a row is rendered again only if a value changes that the row uses.
 */
export const getEditorState = (row?: FlowRow): EditorState => ({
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
