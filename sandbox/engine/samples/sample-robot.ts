import { addRobot } from '../state/robots'
import type { State } from '../state/state'
import type { SampleWorkspace } from './sample-workspace'

export const SAMPLE_ROBOT_NAME = '订单汇总'

function atom(key: string, id: string, alias: string) {
  const parameters = { inputList: [], outputList: [], advanced: [], exception: [] }
  return { key, version: '1.0.0', id, alias, ...parameters }
}

const SAMPLE_FLOW = [
  atom('Dialog.input_box', 'bh1700000000000001', '输入对话框'),
  atom('Code.ForStep', 'bh1700000000000002', '次数循环'),
  atom('Code.Continue', 'bh1700000000000003', '继续下一次循环'),
  atom('Code.ForEnd', 'bh1700000000000004', '循环结束'),
]

const SAMPLE_MODULE = `def total(amounts):
    return sum(float(amount) for amount in amounts)
`

export function addSampleRobot(state: State, { workspaceId, robotId }: SampleWorkspace): void {
  addRobot(state, { id: robotId, workspaceId, name: SAMPLE_ROBOT_NAME }, JSON.stringify(SAMPLE_FLOW))
  state.modules.add({ robotId, name: '金额计算', content: SAMPLE_MODULE })
  state.globals.add({
    robotId,
    varName: 'order_month',
    varType: 'Str',
    varValue: '2026-01',
    varDescribe: '汇总月份',
  })
  state.installedPackages.add({ robotId, name: 'openpyxl', version: '3.1.5' })
  state.requirements.add({ robotId, packageName: 'openpyxl', packageVersion: '3.1.5', mirror: '' })
  const data = [
    ['订单号', '客户', '金额'],
    ['A-1001', '东方贸易', 1280.5],
    ['A-1002', '北山科技', 960],
  ]
  state.dataTables.put({ id: robotId, sheets: [{ name: 'Sheet1', data }] })
}
