/*
 * Adds a robot that sums up orders, along with everything its flow refers to: a global variable
 * for the month and a data table with the orders. All these rows carry the same robot id, which
 * comes from the workspace, so the function can run once for each workspace that has its own id.
 */
import { addRobot } from '../state/robots'
import type { State } from '../state/state'
import { globalVariable, node, print, variable } from './flow-builder'
import type { SampleWorkspace } from './sample-workspace'

export const SAMPLE_ROBOT_NAME = '订单汇总'

function sampleFlow() {
  // Cells count from 0, so index 2 is the third column, the amount. The loop starts at row 2 to
  // skip the headers. With the sample data, 1280.5 reaches the limit of 1000 and 960 doesn't, and
  // the total is 2240.5.
  const [amount, total] = [variable('订单[2]'), variable('合计')]
  return [
    node('Data.set_variable', { value: 0, value_type: 'Float', variable: '合计' }),
    node('DataTable.write_cell', { row: 1, column: 'D', value: '备注' }),
    node('DataTable.loop_data_table', { start_row: 2, cells: '订单', row_number: '行号' }),
    node('Data.calculate', { left: total, operator: '+', right: amount, number: '合计' }),
    node('Code.If', { args1: amount, condition: '>=', args2: 1000 }),
    node('DataTable.write_cell', { row: variable('行号'), column: 'D', value: '大额订单' }),
    node('Code.Else'),
    node('DataTable.write_cell', { row: variable('行号'), column: 'D', value: '普通订单' }),
    node('Code.IfEnd'),
    node('Code.ForEnd'),
    print(globalVariable('order_month'), ' 的订单合计 ', total, ' 元'),
  ]
}

const SAMPLE_MODULE = `def total(amounts):
    return sum(float(amount) for amount in amounts)
`

export function addSampleRobot(state: State, { workspaceId, robotId }: SampleWorkspace): void {
  addRobot(state, { id: robotId, workspaceId, name: SAMPLE_ROBOT_NAME }, JSON.stringify(sampleFlow()))
  state.modules.add({ robotId, name: '金额计算', content: SAMPLE_MODULE })
  state.globals.add({
    robotId,
    varName: 'order_month',
    varType: 'Str',
    varValue: '2026-01',
    varDescribe: '汇总月份',
  })
  const data = [
    ['订单号', '客户', '金额'],
    ['A-1001', '东方贸易', 1280.5],
    ['A-1002', '北山科技', 960],
  ]
  // The data table has the robot's id as its own id, so a robot has at most one.
  state.dataTables.put({ id: robotId, sheets: [{ name: 'Sheet1', data }] })
}
