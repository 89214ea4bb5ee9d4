import type { RunRequest } from '@/api/engine/executor'
import { runPrecheck, type PrecheckProblem } from '@/automation/flow/precheck'
import { useRunningStore } from '@/automation/run/running-store'
import { message } from '@/foundation/page/feedback'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { useFlowStore } from '../document/flow-store'
import { useProcessStore } from '../document/process-store'

/** Starts the process that the editor shows, once it has passed the check. */
export const useEditorRunStore = defineStore('editorRun', () => {
  const precheckProblems = shallowRef<PrecheckProblem[]>([])
  const precheckMessage = ref('')

  function dismissPrecheck(): void {
    precheckProblems.value = []
    precheckMessage.value = ''
  }

  function start(mode: 'run' | 'debug', request: Pick<RunRequest, 'line' | 'end_line' | 'debug'>): void {
    const running = useRunningStore()
    if (running.isEditorRun) return
    const check = runPrecheck(useFlowStore().loadedNodes)
    precheckProblems.value = check.problemItems ?? []
    precheckMessage.value = check.message
    if (!check.ok) return void message.error(check.message)

    const { project, activeProcessId } = useProcessStore()
    void running.start(mode, {
      project_id: project.id,
      project_name: project.name,
      process_id: activeProcessId,
      ...(project.isComponent && { is_custom_component: true }),
      ...request,
    })
  }

  return {
    precheckProblems,
    precheckMessage,
    dismissPrecheck,
    /** The lines count from 1; without them, the whole process runs. */
    startRun: (line?: number, endLine?: number) =>
      start('run', { ...(line && { line }), ...(endLine && { end_line: endLine }) }),
    startDebug: () => start('debug', { debug: 'y' }),
  }
})
