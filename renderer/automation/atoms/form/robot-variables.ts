import { useAtomMetaStore } from '../../project/document/atom-meta-store'
import { useFlowStore } from '../../project/document/flow-store'
import { useParameterStore } from '../../project/document/parameter-store'
import { useVariableStore } from '../../project/document/variable-store'
import { provideAvailableVariables } from '../../values/available-variables'

/**
 * Provides the variables that a row can use to all value editors inside the calling component. Without
 * `getRowIndex`, this is the active row. Modals are rendered outside the parameter form, so they must call
 * this function themselves.
 */
export function provideRobotVariables(getRowIndex?: () => number): void {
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
