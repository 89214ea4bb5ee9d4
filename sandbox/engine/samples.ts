/*
 * Fills the tables of accounts, robots, tasks and browsers with samples, each only if that table
 * is new, so that existing data is left alone. The sample tasks refer to the sample robot by its
 * id and name.
 */
import { addSampleBrowsers } from './requests/browser-plugins'
import { addSampleAccounts } from './sample-accounts'
import { addSampleRobot, SAMPLE_ROBOT_ID, SAMPLE_ROBOT_NAME } from './sample-robot'
import { addSampleTasks } from './sample-tasks'
import type { State } from './state'

/** What a fresh machine has to show. */
export function addSamples(state: State): void {
  if (state.accounts.isNew) addSampleAccounts(state)
  if (state.robots.isNew) addSampleRobot(state)
  if (state.tasks.isNew) addSampleTasks(state, SAMPLE_ROBOT_ID, SAMPLE_ROBOT_NAME)
  if (state.browsers.isNew) addSampleBrowsers(state.browsers)
}
