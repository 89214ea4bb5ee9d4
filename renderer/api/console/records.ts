import type { Paged } from '@/foundation/transport/envelope'
import { orEmptyPage, post, type PageQuery } from '../request'

/** One execution of a task. */
export interface TaskExecuteRecord {
  taskExecuteId: string
}

export const getTaskExecuteLst = (query: PageQuery & { startDate: string; endDate: string }) =>
  orEmptyPage(post<Paged<TaskExecuteRecord> | null>('/api/robot/task-execute/list', query))

/** Answers the JSON text of a list of `event_time` and `data`. */
export const getRobotRecordLog = (executeId: string) =>
  post<string>('/api/robot/robot-record/log', { executeId })
