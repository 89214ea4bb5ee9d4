import type { FormValue } from '@/api/console/atoms'
import { createTurns } from '@/foundation/helpers/turns'
import { ignoreTold } from '@/foundation/page/failures'
import type { FlowNode } from '../../flow/flow-node'
import { useDefinitionStore } from '../../project/document/definition-store'
import { useFlowStore } from '../../project/document/flow-store'
import { useProcessStore } from '../../project/document/process-store'
import { useProjectDocStore } from '../../project/document/project-doc-store'
import { useSavingStore } from '../../project/document/saving-store'
import { calledInputs } from '../controls/called-inputs'
import { chosenValues } from '../controls/options'
import { processParamValue } from '../controls/table-values'

const inTurn = createTurns()

/** Sets a parameter of a row. Another process comes with its own inputs: in one step, or not at all. */
export function setParameter({ id, inputList }: FlowNode, key: string, value: FormValue): void {
  const flow = useFlowStore()
  const inputs = inputList.find(
    ({ formType }) => formType?.type === 'PROCESSPARAM' && formType.params?.linkage === key,
  )
  if (!inputs) return flow.setFormItemValue(key, value, id)

  const { activeProcessId } = useProcessStore()
  const { withFormValues } = useDefinitionStore()
  async function choose(inputsKey: string, stored?: FormValue): Promise<void> {
    const chooser = inputList.find((item) => item.key === key)
    const called = await calledInputs(chooser, String(chosenValues(value)[0] ?? ''))
    const values = { [key]: value, [inputsKey]: processParamValue(called, stored) }
    // Another process may be shown by now.
    useProjectDocStore().updateNodes(
      (saved) => (saved.id === id ? withFormValues(saved, values) : saved),
      [activeProcessId],
    )
  }
  const choice = inTurn(() => choose(inputs.key, inputs.value))
  // A refusal has been shown, and the row still names the former process.
  useSavingStore().beforeNextSave(choice).catch(ignoreTold)
}
