import type { FlowRow } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { useProjectDocStore } from '@/automation/project/document/project-doc-store'
import { useRunningStore, type RunStatus } from '@/automation/run/running-store'

export interface EditorState {
  /** Whether a run goes on, and of which kind. */
  mode: RunStatus
  /** A run or a debug run of the editor is going on. */
  isRunning: boolean
  isBreak: boolean
  canUndo: boolean
  canRestore: boolean
  /** A Python module is shown. */
  isModule: boolean
  /** The shown process is not there to be worked on. */
  isBusy: boolean
  multiSelect: boolean
  /** The row whose menu or button is used, or the active one for a key. The toolbar means none. */
  row?: FlowRow
}

/** Each is read when a rule asks for it, so that a row is not drawn anew for what it doesn't show. */
export const editorState = (row?: FlowRow): EditorState => ({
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
  get isBusy() {
    return useProcessStore().operationDisabled
  },
  get multiSelect() {
    return useFlowStore().multiSelect
  },
})
