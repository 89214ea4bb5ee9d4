/*
 * Builds a robot that works out refunds for expense claims. The main flow loops over a dictionary
 * of names and amounts and passes each amount to a sub-flow, which either returns 90 percent of it
 * or raises an error. The main flow catches this error inside the loop, so the remaining claims
 * are still handled.
 */
import { newId } from '../base/new-id'
import { addRobot } from '../state/robots'
import { INPUT, OUTPUT } from '../state/rows/parameter'
import type { State } from '../state/state'
import { globalVariable, node, parameter, pieces, print, variable } from './flow-builder'
import type { SampleWorkspace } from './sample-workspace'

function checkFlow() {
  const [claimed, limit] = [parameter('claimed'), globalVariable('单笔上限')]
  // Only amounts above the limit fail: 2600 raises the error, while exactly 2000 would pass.
  return [
    node('Code.If', { args1: claimed, condition: '>', args2: limit }),
    node('Common.raise', { message: ['超过单笔上限 ', limit, ' 元'] }),
    node('Code.IfEnd'),
    node('Data.calculate', {
      left: claimed,
      operator: '*',
      right: 0.9,
      decimals: 2,
      number: parameter('refund'),
    }),
  ]
}

function mainFlow(processId: string, claimedId: string) {
  // A variable piece can hold an expression, here the entry `refund` of the dictionary that the
  // sub-flow returns.
  const [name, amount, refund] = ['姓名', '金额', "核算结果['refund']"].map(variable)
  const claimed = {
    varId: claimedId,
    varName: 'claimed',
    varValue: { rpa: 'special', value: pieces(amount) },
  }
  // With the limit of 2000, 320 gives 288 and 88.5 gives 79.65, while 2600 leads to the warning.
  return [
    node('Data.set_variable', {
      value: '{"张敏": 320, "李强": 2600, "王芳": 88.5}',
      value_type: 'Dict',
      variable: '报销单',
    }),
    node('Code.ForDict', { dictionary: variable('报销单'), key: '姓名', value: '金额' }),
    node('Code.Try'),
    node('Script.process', { process: processId, process_param: [claimed], outputs: '核算结果' }),
    print(name, ' 可报销 ', refund, ' 元'),
    node('Code.Catch', { error: '原因' }),
    node('Common.print', { message: [name, ' 需要主管审批：', variable('原因')], level: 'warning' }),
    node('Code.TryEnd'),
    node('Code.ForEnd'),
  ]
}

/** Adds a sample robot that calls a sub-flow with parameters, and handles the errors of the sub-flow. */
export function addSampleExpenses(state: State, { workspaceId }: SampleWorkspace): void {
  // The ids are made first, because the JSON of the main flow refers to the sub-flow and its
  // parameter before their rows exist.
  const [robotId, processId, claimedId] = [newId(), newId(), newId()]
  addRobot(
    state,
    { id: robotId, workspaceId, name: '报销核算' },
    JSON.stringify(mainFlow(processId, claimedId)),
  )
  state.processes.put({ id: processId, robotId, name: '核算一笔', json: JSON.stringify(checkFlow()) })
  const number = { robotId, varType: 'Float', varValue: '0' }
  // `resourceId` ties the two parameters to the sub-flow. The global variable goes without it.
  const own = { ...number, resourceId: processId }
  state.parameters.put({
    ...own,
    id: claimedId,
    varName: 'claimed',
    varDirection: INPUT,
    varDescribe: '申报金额',
  })
  state.parameters.add({ ...own, varName: 'refund', varDirection: OUTPUT, varDescribe: '按九成报销的金额' })
  state.globals.add({ ...number, varName: '单笔上限', varValue: '2000', varDescribe: '超过则需要审批' })
}
