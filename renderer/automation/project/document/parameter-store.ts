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
import { collectVariableNames, findOutputVariableNames } from '@/automation/flow/flow-variables'
import { createUnusedName } from '@/automation/flow/names'
import {
  createOutputRenamer,
  createParameterRenamer,
  createVariableReferenceUpdater,
} from '@/automation/flow/references'
import { ignoreLostResponse } from '@/foundation/transport/temporary-failure'
import { emitPageEvent } from './document-events'
import { createLoadableValue } from './loadable-value'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'

/**
 * The parameters of the active flow or Python module. When the user renames or deletes a parameter, all
 * actions that use this parameter are updated.
 */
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

  const list = createLoadableValue(() => paramAll(activeScope()), [])
  const parameters = computed(() => list.state.value)
  /**
   * Whether the active flow has no parameter with this name. Returns false until the parameters are loaded.
   */
  const isMissing = (name: string) =>
    list.isLoaded.value && !parameters.value.some(({ varName }) => varName === name)

  /**
   * Returns a function that updates the displayed list of parameters. This function does nothing if the user
   * has opened another flow by then, because the list now contains the parameters of that flow.
   */
  function createListUpdater() {
    const id = process.activeProcessId
    return (change: (current: ProcessParameter[]) => ProcessParameter[]) => {
      if (process.activeProcessId === id) list.state.value = change(list.state.value)
    }
  }

  async function createParameter(): Promise<ProcessParameter> {
    const scope = activeScope()
    const updateList = createListUpdater()
    const isStillOpen = process.createOpenCheck()
    await list.ensureLoaded()
    // Don't use `parameters` here, because it contains the parameters of another flow if the user has opened
    // one in the meantime.
    const existing = await paramAll(scope)
    const varName = createUnusedName(
      existing.map((parameter) => parameter.varName),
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
      // The server may have created the parameter although the request has failed. Load the list again, so
      // that the next new parameter doesn't get the same name.
      if (isStillOpen()) void list.execute()
      throw failure
    })
    const parameter = { ...fields, id }
    updateList((current) => [...current.filter((other) => other.id !== id), parameter])
    return parameter
  }

  /**
   * Sends a request that renames or deletes a parameter, and then updates all actions that use this
   * parameter. Loads all flows first. If a flow can't be loaded, the parameter stays unchanged.
   */
  async function renameOrDelete(
    { id, varName, varDirection, ...scope }: ProcessParameter,
    request: () => Promise<void>,
    newVarName?: string,
  ) {
    const processId = scope.processId || scope.moduleId || process.activeProcessId
    const isStillOpen = process.createOpenCheck()
    await saving.readNewestVersions()
    // Wait until the list of parameters is loaded. If the list arrived after the change, it could still
    // contain the old name.
    await list.ensureLoaded()
    await request()
    if (!isStillOpen()) return
    emitPageEvent('store-typed-text')
    const isSetByRow = collectVariableNames(doc.getProcessNodes(processId), []).has(varName)
    doc.updateNodesAndHistory(
      createVariableReferenceUpdater({ varType: 'p_var', varName, newVarName, isSetByRow }),
      [processId],
    )
    if (!newVarName) return
    doc.updateNodesAndHistory(createParameterRenamer(id, newVarName))
    if (varDirection === 0) return
    for (const { resourceId } of process.processList) {
      const results = findOutputVariableNames(doc.getProcessNodes(resourceId), processId)
      if (results.length > 0) {
        doc.updateNodesAndHistory(createOutputRenamer(results, varName, newVarName), [resourceId])
      }
    }
  }

  /**
   * Sends the new name of a parameter to the server. If the response gets lost, checks whether the server has
   * stored the new name nevertheless, because the actions that use the parameter must then be updated.
   */
  const sendRenamed = (renamed: ProcessParameter) =>
    ignoreLostResponse(paramUpdate(renamed), async () => {
      const { id, varName, robotId, processId, moduleId } = renamed
      const stored = await paramAll({ robotId, processId, moduleId })
      return stored.some((entry) => entry.id === id && entry.varName === varName)
    })

  /**
   * Saves a changed parameter. `former` is the parameter before the change. By default, `former` is taken
   * from the list of parameters. If the user may have opened another flow after the change, the caller has to
   * pass `former`, because the list then contains only the parameters of the other flow.
   */
  async function updateParameter(
    parameter: ProcessParameter,
    former = parameters.value.find(({ id }) => id === parameter.id),
  ): Promise<void> {
    const updateList = createListUpdater()
    const hasScope = parameter.processId || parameter.moduleId
    const updated = { ...parameter, ...(!hasScope && activeScope()), robotId: process.project.id }
    const isRenamed = former && former.varName !== updated.varName
    const sent = isRenamed
      ? renameOrDelete(former, () => sendRenamed(updated), updated.varName)
      : paramUpdate(updated)
    await saving.delayNextSave(sent, updated.varName)
    updateList((current) => current.map((entry) => (entry.id === updated.id ? updated : entry)))
  }

  async function deleteParameter(parameter: ProcessParameter): Promise<void> {
    const updateList = createListUpdater()
    const current = parameters.value.find(({ id }) => id === parameter.id) ?? parameter
    await saving.delayNextSave(renameOrDelete(current, () => paramDelete(parameter.id)))
    updateList((all) => all.filter(({ id }) => id !== parameter.id))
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
    isMissing,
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
