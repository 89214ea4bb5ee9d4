import type { Session } from '../state/rows/session'

/** The sample robot of the demo account's personal workspace. */
export const SAMPLE_ROBOT_ID = '1700000000000000'
export const OFFLINE_SAMPLE_ROBOT_ID = '1700000000000001'

/** A workspace that gets its own copy of the samples. */
export interface SampleWorkspace extends Session {
  /** Of its sample robot. */
  robotId: string
}
