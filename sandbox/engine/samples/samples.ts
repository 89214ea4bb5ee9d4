import { existsSync, mkdirSync, readdirSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { newId } from '../base/new-id'
import { OFFLINE_SESSION } from '../state/session'
import { openEngineState, type State, getStateFolder, limitToWorkspace } from '../state/state'
import { addColleagueAccount, addSampleAccounts } from './sample-accounts'
import { addSampleExpenses } from './sample-expenses'
import { addSampleRecord } from './sample-record'
import { addSampleMarkets } from './sample-markets'
import { addSampleRobot } from './sample-robot'
import { addSampleSavings } from './sample-savings'
import { addSampleShared } from './sample-shared'
import { addSampleTasks } from './sample-tasks'
import { addSampleVersion } from './sample-version'
import { OFFLINE_SAMPLE_ROBOT_ID, SAMPLE_ROBOT_ID, type SampleWorkspace } from './sample-workspace'

/**
 * Functions that add sample robots, tasks and other samples to a workspace. They are called for two
 * workspaces: that of the demo account, and that of the offline mode.
 */
const workspaceSamples: ((state: State, workspace: SampleWorkspace) => void)[] = [
  addSampleRobot,
  addSampleExpenses,
  addSampleSavings,
  addSampleShared,
  addSampleVersion,
  addSampleTasks,
  addSampleRecord,
]

function addSamples(state: State): void {
  const demo = { ...addSampleAccounts(state), robotId: SAMPLE_ROBOT_ID }
  const offline = { ...OFFLINE_SESSION, robotId: OFFLINE_SAMPLE_ROBOT_ID }
  for (const workspace of [demo, offline]) {
    const view = limitToWorkspace(state, () => workspace.workspaceId)
    for (const add of workspaceSamples) add(view, workspace)
  }
  addSampleMarkets(state, demo, addColleagueAccount(state))
}

/**
 * Moves all stored data to a backup folder. The data isn't deleted, because it may be the user's work:
 * perhaps all samples had been added, and only the file `samples.done`, which says so, was lost.
 */
function moveTablesAside(folder: string): void {
  const backupFolder = join(folder, '.set-aside', newId())
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    if (!entry.isDirectory() || entry.name.startsWith('.')) continue
    mkdirSync(backupFolder, { recursive: true })
    renameSync(join(folder, entry.name), join(backupFolder, entry.name))
  }
}

/**
 * Opens the stored data of the engine. On a new computer, adds sample robots and other samples first. If the
 * last start was interrupted before all samples were added, creates them again.
 */
export function openStateWithSamples(workFolder: string): State {
  const folder = getStateFolder(workFolder)
  const doneMark = join(folder, 'samples.done')
  if (existsSync(doneMark)) return openEngineState(workFolder)
  if (existsSync(folder)) moveTablesAside(folder)
  const state = openEngineState(workFolder)
  addSamples(state)
  writeFileSync(doneMark, '')
  return state
}
