import { writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { RunLog } from '../local/runs/run-log'
import { closeRunRecord, openRunRecord } from '../local/runs/run-record'
import { getLogPath } from '../state/run-files'
import type { State } from '../state/state'
import { SAMPLE_ROBOT_NAME } from './sample-robot'
import { sampleVideo } from './sample-video'
import type { SampleWorkspace } from './sample-workspace'

const NOTE =
  '这是示例记录，录屏需要正式引擎。 This is a sample record: recording the screen takes the real engine.'

/**
 * Adds a run record of the sample robot, although the robot hasn't run. It's the only run record in the
 * sandbox that contains a video.
 */
export function addSampleRecord(state: State, { workspaceId, robotId }: SampleWorkspace): void {
  const robot = { id: robotId, workspaceId, name: `${SAMPLE_ROBOT_NAME}（示例）`, version: '1' }
  const id = openRunRecord(state, robot, 'PROJECT_LIST')
  const log = new RunLog(getLogPath(state.runFolder, id), 'zh-CN')
  log.add({ log_type: 'flow', status: 'note', log_level: 'info', msg_str: NOTE })
  log.flush()
  const videoLocalPath = join(dirname(log.file), 'sample.avi')
  writeFileSync(videoLocalPath, sampleVideo())
  state.robotRecords.change(id, { videoLocalPath })
  closeRunRecord(state, id, 'robotSuccess')
}
