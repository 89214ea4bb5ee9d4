import { useAtomMetaStore } from '../../project/document/atom-meta-store'
import { useFlowStore } from '../../project/document/flow-store'
import { useParameterStore } from '../../project/document/parameter-store'
import { useVariableStore } from '../../project/document/variable-store'
import { provideVariableOffer } from '../../values/variable-offer'

/** Offers what the active row of the open robot can use. A modal stands outside the form, and calls it too. */
export function provideRobotVariables(): void {
  const flow = useFlowStore()
  const variables = useVariableStore()
  provideVariableOffer({
    types: () => useAtomMetaStore().globalVarTypeList,
    processVariables: (forResult) =>
      variables.filterCurrentVariableListByType(forResult ? 'RESULT' : 'INPUT'),
    globalVariables: () => variables.globalVariableList,
    configParameters: () => useParameterStore().parameters,
    jump(atomId) {
      flow.emitScrollToNode(atomId)
      flow.setJumpFlowId(atomId)
    },
  })
}
