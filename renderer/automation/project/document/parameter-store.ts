import { defineStore } from 'pinia'
import { computed, watch } from 'vue'
import {
  paramAdd,
  paramAll,
  paramDelete,
  paramUpdate,
  type ParameterScope,
  type ProcessParameter,
} from '@/api/console/params'
import { resultNames, resultsOfCalls } from '@/automation/flow/flow-variables'
import { nextFreeName } from '@/automation/flow/names'
import { renameOutput, renamePassedParameter, updateVariableUses } from '@/automation/flow/references'
import { orArrived } from '@/foundation/transport/may-pass'
import { announce } from './document-events'
import { loadable } from './loadable'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'

/** The parameters of the active process or module. Their uses follow a renaming or a deletion. */
export const useParameterStore = defineStore('processParameters', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const saving = useSavingStore()

  function activeScope(): ParameterScope & { robotId: string } {
    const { activeProcessId: id, activeProcess, project } = process
    return {
      robotId: project.id,
      ...(activeProcess?.resourceCategory === 'module' ? { moduleId: id } : { processId: id }),
    }
  }

  const list = loadable(() => paramAll(activeScope()), [])
  const parameters = computed(() => list.state.value)
  /** False also while the list hasn't loaded. */
  const lacks = (name: string) =>
    list.isLoaded.value && !parameters.value.some(({ varName }) => varName === name)

  /** Answers a way to change the list, which does nothing once another process is shown. */
  function listChanger() {
    const id = process.activeProcessId
    return (change: (held: ProcessParameter[]) => ProcessParameter[]) => {
      if (process.activeProcessId === id) list.state.value = change(list.state.value)
    }
  }

  async function createParameter(): Promise<ProcessParameter> {
    const scope = activeScope()
    const changeList = listChanger()
    const isStillOpen = process.stillOpen()
    await list.ensure()
    const varName = nextFreeName(
      parameters.value.map((held) => held.varName),
      'p_variable',
    )
    const fields = {
      ...scope,
      varName,
      varDirection: 0,
      varType: 'Str',
      varDescribe: '',
      varValue: '',
    } as const
    const id = await paramAdd(fields).catch((failure) => {
      // It may be there all the same, and its name would be proposed again.
      if (isStillOpen()) void list.execute()
      throw failure
    })
    const parameter = { ...fields, id }
    changeList((held) => [...held.filter((other) => other.id !== id), parameter])
    return parameter
  }

  /** The name changes at the service only when its uses can follow. */
  async function changeName(
    { id, varName, varDirection, ...scope }: ProcessParameter,
    request: () => Promise<void>,
    newVarName?: string,
  ) {
    const processId = scope.processId || scope.moduleId || process.activeProcessId
    const isStillOpen = process.stillOpen()
    await saving.catchUp()
    // An answer from before the change would bring the old name back.
    await list.ensure()
    await request()
    if (!isStillOpen()) return
    announce('hand-over-typing')
    const isSetByRow = resultNames(doc.getProcessNodes(processId), []).has(varName)
    doc.rewriteNodes(updateVariableUses({ varType: 'p_var', varName, newVarName, isSetByRow }), [processId])
    if (!newVarName) return
    doc.rewriteNodes(renamePassedParameter(id, newVarName))
    if (varDirection === 0) return
    for (const { resourceId } of process.processList) {
      const results = resultsOfCalls(doc.getProcessNodes(resourceId), processId)
      if (results.length > 0) doc.rewriteNodes(renameOutput(results, varName, newVarName), [resourceId])
    }
  }

  /** The uses must follow a new name also where only its answer was lost. */
  const sendName = (renamed: ProcessParameter) =>
    orArrived(paramUpdate(renamed), async () => {
      const { id, varName, robotId, processId, moduleId } = renamed
      const stored = await paramAll({ robotId, processId, moduleId })
      return stored.some((held) => held.id === id && held.varName === varName)
    })

  /** `former` is for a change that is sent when another process may be shown already. */
  async function updateParameter(
    parameter: ProcessParameter,
    former = parameters.value.find(({ id }) => id === parameter.id),
  ): Promise<void> {
    const changeList = listChanger()
    const hasScope = parameter.processId || parameter.moduleId
    const updated = { ...parameter, ...(!hasScope && activeScope()), robotId: process.project.id }
    const isRenamed = former && former.varName !== updated.varName
    const sent = isRenamed
      ? changeName(former, () => sendName(updated), updated.varName)
      : paramUpdate(updated)
    await saving.beforeNextSave(sent, updated.varName)
    changeList((held) => held.map((entry) => (entry.id === updated.id ? updated : entry)))
  }

  async function deleteParameter(parameter: ProcessParameter): Promise<void> {
    const changeList = listChanger()
    const held = parameters.value.find(({ id }) => id === parameter.id) ?? parameter
    await saving.beforeNextSave(changeName(held, () => paramDelete(parameter.id)))
    changeList((all) => all.filter(({ id }) => id !== parameter.id))
  }

  function listen(): void {
    watch(
      () => process.activeProcessId,
      (id) => {
        list.reset()
        if (id) void list.execute()
      },
      { flush: 'sync' },
    )
  }

  return {
    parameters,
    lacks,
    isLoaded: list.isLoaded,
    hasFailed: list.hasFailed,
    load: list.execute,
    createParameter,
    updateParameter,
    deleteParameter,
    listen,
    reset: list.reset,
  }
})
