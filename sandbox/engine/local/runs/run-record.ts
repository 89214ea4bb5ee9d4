/*
 * Keeps the stored history of runs. A record is added when a run starts, with an empty end time,
 * and its id is what the caller later passes on to complete the same record.
 */
import dayjs from 'dayjs'
import { currentTime } from '../../base/time'
import type { RobotRecord, RunMode } from '../../state/rows/robot-record'
import type { State } from '../../state/state'
import type { RunnableRobot } from './load-robot-to-run'

/** Stores the record of a run that is starting, and returns the id of this record. */
export function openRunRecord(
  { robotRecords }: State,
  robot: Pick<RunnableRobot, 'id' | 'workspaceId' | 'name' | 'version'>,
  mode: RunMode,
  taskRecordId = '',
): string {
  return robotRecords.add({
    workspaceId: robot.workspaceId,
    taskRecordId,
    mode,
    robotId: robot.id,
    robotName: robot.name,
    robotVersion: robot.version,
    startTime: currentTime(),
    endTime: '',
    executeTime: 0,
    result: 'robotExecute',
    dataTablePath: '',
  }).id
}

export function closeRunRecord(
  { robotRecords }: State,
  recordId: string,
  result: RobotRecord['result'],
  dataTablePath = '',
): void {
  // If the record has been removed during the run, nothing is stored.
  if (!robotRecords.has(recordId)) return
  const endTime = currentTime()
  // Computed from the stored end time, so both fields agree. Fractions are dropped.
  const executeTime = dayjs(endTime).diff(robotRecords.get(recordId).startTime, 'second')
  robotRecords.change(recordId, { endTime, executeTime, result, dataTablePath })
}
