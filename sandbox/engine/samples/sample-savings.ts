/*
 * Builds the flow of a savings plan as a list of nodes and stores it as a new robot. The nodes run
 * in list order, and the If, Else and loop nodes have to be closed by their matching end nodes.
 */
import { newId } from '../base/new-id'
import { addRobot } from '../state/robots'
import type { State } from '../state/state'
import { node, print, variable } from './flow-builder'
import type { SampleWorkspace } from './sample-workspace'

/** Adds a sample robot that asks the user a question, runs a loop and fills its data table. */
export function addSampleSavings(state: State, { workspaceId }: SampleWorkspace): void {
  const [monthly, month, saved, row] = ['每月存款', '月份', '累计', '行号'].map(variable)
  // The table is cleared inside the If branch, so a missing answer leaves it untouched. The total
  // is the deposit times the month, not a running sum: 500 gives 500, 1000 and finally 6000.
  const flow = [
    node('Dialog.input_box', {
      box_title: '存款计划',
      input_title: '每月存多少元？',
      default_input_text: 500,
      answer: '每月存款',
    }),
    node('Code.If', { args1: monthly, condition: 'notnull' }),
    node('DataTable.clear'),
    node('DataTable.append_row', { cells: '["月份", "累计存款"]', row_number: '行号' }),
    node('Code.ForStep', { start: 1, end: 12, index: '月份' }),
    node('Data.calculate', { left: monthly, operator: '*', right: month, number: '累计' }),
    node('DataTable.append_row', { cells: ['["', month, '月"]'], row_number: '行号' }),
    node('DataTable.write_cell', { row, column: 'B', value: saved }),
    node('Code.ForEnd'),
    print('一年后共存 ', saved, ' 元，每月的进度见数据表格'),
    node('Code.Else'),
    print('没有填写金额，数据表格保持不变'),
    node('Code.IfEnd'),
  ]
  // A new id is needed because the robot id of the workspace already belongs to the order robot.
  addRobot(state, { id: newId(), workspaceId, name: '存款计划' }, JSON.stringify(flow))
}
