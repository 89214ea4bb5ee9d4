/*
 * Adds one task for each kind of trigger setting in the list, all of which run the sample robot of
 * the given workspace. The settings differ by task type, so they are stored as one encrypted JSON
 * text instead of separate fields.
 */
import { currentTime } from '../base/time'
import type { State } from '../state/state'
import { SAMPLE_ROBOT_NAME } from './sample-robot'
import type { SampleWorkspace } from './sample-workspace'

const samples = [
  { name: '手动核对订单', taskType: 'manual', settings: {} },
  {
    name: '每日订单汇总',
    taskType: 'schedule',
    settings: { frequency_flag: 'days', minutes: 30, hours: 9 },
  },
  {
    name: '每周销售周报',
    taskType: 'schedule',
    settings: { frequency_flag: 'weeks', minutes: 0, hours: 18, weeks: [4] },
  },
  {
    name: '新订单文件到达',
    taskType: 'file',
    settings: {
      directory: '/data/orders',
      relative_sub_path: false,
      events: ['create'],
      files_or_type: ['.xlsx', '.csv'],
    },
  },
  { name: '快捷键汇总', taskType: 'hotKey', settings: { shortcuts: ['ctrl', 'alt', 'F5'] } },
]

export function addSampleTasks(state: State, { workspaceId, robotId }: SampleWorkspace): void {
  const robot = { robotId, robotName: SAMPLE_ROBOT_NAME, robotVersion: '', haveParam: false, paramJson: '' }
  for (const { name, taskType, settings } of samples) {
    // Even the manual task, which has no settings, stores an encrypted empty object, so code that
    // decrypts the settings can parse JSON for each of these tasks. Encryption uses the vault of
    // the state, so the settings can only be read back with the same key.
    state.tasks.add({
      workspaceId,
      name,
      robots: [robot],
      taskType,
      sealedJson: state.vault.encrypt(JSON.stringify(settings)),
      exceptional: 'stop',
      retryNum: 0,
      // Disable tasks that start by themselves, so that no robot runs unexpectedly on a new computer.
      enable: taskType === 'schedule' || taskType === 'file' ? 0 : 1,
      timeout: 0,
      queueEnable: 0,
      createTime: currentTime(),
    })
  }
}
