import { currentTime } from '../base/time'
import type { State } from '../state/state'
import { demoAccount } from './demo-account'
import type { SampleWorkspace } from './sample-workspace'

/**
 * Adds variables, files and workflows that all robots of the workspace can use. Outside of the sandbox, an
 * administrator creates them on the remote server.
 */
export function addSampleShared(state: State, { workspaceId }: SampleWorkspace): void {
  state.sharedVariables.add({
    workspaceId,
    name: '公司信息（示例）',
    values: { 名称: '东方贸易', 税率: '0.13' },
  })
  state.sharedFiles.add({
    workspaceId,
    fileName: '客户名单（示例）.csv',
    content: '客户,城市\n东方贸易,上海\n北山科技,北京\n',
    createTime: currentTime(),
    updateTime: currentTime(),
    creatorName: '管理员',
    phone: demoAccount.phone,
    deptName: '财务部',
    tagsNames: ['示例'],
  })
  state.agentWorkflows.add({
    workspaceId,
    name: '合同摘要（示例）',
    authId: 1,
    inputs: [{ name: 'contract', fileType: 'file' }, { name: 'question' }],
  })
}
