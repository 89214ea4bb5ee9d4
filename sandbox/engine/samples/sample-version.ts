import { publishDraft } from '../state/robot-versions'
import type { State } from '../state/state'
import type { SampleWorkspace } from './sample-workspace'

/**
 * Publishes the sample robot, because only published robots can be run outside of the editor and by tasks.
 */
export function addSampleVersion(state: State, { robotId }: SampleWorkspace): void {
  publishDraft(state, robotId, {
    icon: 'avatar-business-1',
    introduction: '汇总数据表格中的订单金额。',
    useDescription: '<p>在执行器中点击“运行”，结果见执行记录。</p>',
    updateLog: '首次发版',
  })
}
