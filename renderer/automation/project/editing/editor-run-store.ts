import type { RunRequest } from '@/api/engine/executor'
import { runPrecheck, type PrecheckProblem } from '@/automation/flow/precheck'
import { useRunningStore } from '@/automation/run/running-store'
import { message } from '@/foundation/page/feedback'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { useDefinitionStore } from '../document/definition-store'
import { useFlowStore } from '../document/flow-store'
import { useProcessStore } from '../document/process-store'
import { useProjectDocStore } from '../document/project-doc-store'

/** Starts runs and debug runs of the active flow, after checking the flow for errors. */
export const useEditorRunStore = defineStore('editorRun', () => {
  const doc = useProjectDocStore()
  const precheckProblems = shallowRef<PrecheckProblem[]>([])
  const precheckMessage = ref('')
  /**
   * The actions of each flow at the start of the run. The engine identifies actions by their line numbers at
   * that time, even if the user has edited the flow since then.
   */
  let nodesAtStart = new Map<string, ReturnType<typeof doc.loadedNodesOf>>()

  function dismissPrecheck(): void {
    precheckProblems.value = []
    precheckMessage.value = ''
  }

  function start(mode: 'run' | 'debug', request: Pick<RunRequest, 'line' | 'end_line' | 'debug'>): void {
    const running = useRunningStore()
    if (running.isEditorRun) return
    const { definitionOf } = useDefinitionStore()
    const check = runPrecheck(useFlowStore().loadedNodes, (node) => definitionOf(node)?.isTrigger)
    precheckProblems.value = check.problemItems ?? []
    precheckMessage.value = check.message
    if (!check.ok) return void message.error(check.message)

    const { project, activeProcessId, processList } = useProcessStore()
    nodesAtStart = new Map(processList.map(({ resourceId: id }) => [id, doc.loadedNodesOf(id)]))
    void running.start(mode, {
      project_id: project.id,
      project_name: project.name,
      process_id: activeProcessId,
      ...(project.isComponent && { is_custom_component: true }),
      ...request,
    })
  }

  function changeBreakpoints(on: boolean, processId: string, nodeIds: readonly string[]): void {
    const nodes = nodesAtStart.get(processId) ?? doc.getProcessNodes(processId)
    const lines = nodeIds.map((nodeId) => nodes.findIndex(({ id }) => id === nodeId) + 1)
    // Leave out actions that were inserted after the start, because the engine doesn't know them.
    const breakpoints = lines.filter(Boolean).map((line) => ({ process_id: processId, line }))
    if (breakpoints.length > 0) useRunningStore().breakPointDebug(on, breakpoints)
  }

  return {
    precheckProblems,
    precheckMessage,
    dismissPrecheck,
    changeBreakpoints,
    /**
     * Runs the actions from `line` to `endLine`, or to the end of the flow. The first action has the number
     * 1. Without numbers, the whole flow runs.
     */
    startRun: (line?: number, endLine?: number) =>
      start('run', { ...(line && { line }), ...(endLine && { end_line: endLine }) }),
    startDebug: () => start('debug', { debug: 'y' }),
  }
})
