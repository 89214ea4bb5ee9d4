import { useAtomMetaStore } from '../../project/document/atom-meta-store'
import { useFlowStore } from '../../project/document/flow-store'
import { useParameterStore } from '../../project/document/parameter-store'
import { useVariableStore } from '../../project/document/variable-store'
import { provideVariableOffer } from '../../values/variable-offer'

/** Offers what a row, usually the active one, can use. A modal stands outside the form, and calls it too. */
export function provideRobotVariables(position?: () => number): void {
  const flow = useFlowStore()
  const variables = useVariableStore()
  provideVariableOffer({
    types: () => useAtomMetaStore().globalVarTypeList,
    processVariables: (forResult) =>
      variables.filterCurrentVariableListByType(forResult ? 'RESULT' : 'INPUT', position?.()),
    globalVariables: () => variables.globalVariableList,
    configParameters: () => useParameterStore().parameters,
    jump(atomId) {
      flow.emitScrollToNode(atomId)
      flow.setJumpFlowId(atomId)
    },
  })
}
