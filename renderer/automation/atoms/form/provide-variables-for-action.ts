import { useAtomMetaStore } from '../../project/document/atom-meta-store'
import { useFlowStore } from '../../project/document/flow-store'
import { useParameterStore } from '../../project/document/parameter-store'
import { useVariableStore } from '../../project/document/variable-store'
import { provideAvailableVariables } from '../../values/available-variables'

/**
 * Lets the user insert variables into all text fields inside the calling Vue component. These are the
 * variables that are available for the action at the index `getRowIndex()`. Without `getRowIndex`, they are
 * the variables for the action that the user is editing. Modals must call this function themselves, because
 * they aren't inside the parameter form.
 */
export function provideVariablesForAction(getRowIndex?: () => number): void {
  const flow = useFlowStore()
  const variables = useVariableStore()
  provideAvailableVariables({
    types: () => useAtomMetaStore().globalVarTypeList,
    processVariables: (forResult) =>
      variables.filterCurrentVariableListByType(forResult ? 'RESULT' : 'INPUT', getRowIndex?.()),
    globalVariables: () => variables.globalVariableList,
    configParameters: () => useParameterStore().parameters,
    scrollToDefinition(atomId) {
      flow.emitScrollToNode(atomId)
      flow.setJumpFlowId(atomId)
    },
  })
}
