import type { Session } from '../state/rows/session'

/** Id of the sample robot in the personal workspace of the demo account. */
export const SAMPLE_ROBOT_ID = '1700000000000000'
export const OFFLINE_SAMPLE_ROBOT_ID = '1700000000000001'

/** A workspace to which sample robots and tasks are added, and the account that uses this workspace. */
export interface SampleWorkspace extends Session {
  /** Id of the sample robot in this workspace. */
  robotId: string
}
