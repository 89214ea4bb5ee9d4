import type { FormValue } from '@/api/console/atoms'
import { createRequestQueue } from '@/foundation/helpers/request-queue'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import type { FlowNode } from '../../flow/flow-node'
import { useDefinitionStore } from '../../project/document/definition-store'
import { useFlowStore } from '../../project/document/flow-store'
import { useProcessStore } from '../../project/document/process-store'
import { useProjectDocStore } from '../../project/document/project-doc-store'
import { useSavingStore } from '../../project/document/saving-store'
import { loadInputsOfCalledFlow } from '../controls/load-inputs-of-called-flow'
import { getChosenOptions } from '../controls/options'
import { createProcessInputValues } from '../controls/table-values'

const inTurn = createRequestQueue()

/** Sets parameters of an action in the given flow. The user may be viewing another flow at the moment. */
export function setNodeParameters(
  nodeId: string,
  values: Record<string, FormValue>,
  processId: string,
): void {
  const { withFormValues } = useDefinitionStore()
  useProjectDocStore().updateNodes(
    (saved) => (saved.id === nodeId ? withFormValues(saved, values) : saved),
    [processId],
  )
}

/**
 * Sets a parameter of an action. If this parameter selects the sub-flow to call, the inputs of that sub-flow
 * are loaded first. Then the selection and the inputs change in one undo step. If loading fails, nothing
 * changes.
 */
export function setParameter(
  { id, inputList }: FlowNode,
  key: string,
  value: FormValue,
  processId = useProcessStore().activeProcessId,
): void {
  const inputs = inputList.find(
    ({ formType }) => formType?.type === 'PROCESSPARAM' && formType.params?.linkage === key,
  )
  if (!inputs && processId === useProcessStore().activeProcessId) {
    return useFlowStore().setFormItemValue(key, value, id)
  }
  if (!inputs) return setNodeParameters(id, { [key]: value }, processId)

  async function choose(inputsKey: string, stored?: FormValue): Promise<void> {
    const chooser = inputList.find((item) => item.key === key)
    const called = await loadInputsOfCalledFlow(chooser, String(getChosenOptions(value)[0] ?? ''))
    setNodeParameters(id, { [key]: value, [inputsKey]: createProcessInputValues(called, stored) }, processId)
  }
  const choice = inTurn(() => choose(inputs.key, inputs.value))
  // If the inputs of the chosen sub-flow can't be loaded, the user has already seen an error message, and the
  // action still calls the sub-flow that was chosen before. So ignore the failure here.
  useSavingStore().delayNextSave(choice).catch(rethrowUnlessReported)
}
