import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'
import type { SchedulerEvent } from '../../common/engine-events'
import { clientOf } from './client-of'
import { getAccountByPhone } from './console/accounts/find-account'
import { openEngine } from './open-engine'
import { demoAccount } from './samples/demo-account'
import { startServer } from './start-server'
import { saveSession } from './state/session'
import type { State } from './state/state'

function signInAsDemo(state: State, workspaceName = '个人空间'): void {
  const accountId = getAccountByPhone(state, demoAccount.phone).id
  const workspace = state.workspaces.find((row) => row.accountId === accountId && row.name === workspaceName)
  if (!workspace) throw new Error(`The demo account has no workspace "${workspaceName}".`)
  saveSession(state, { accountId, workspaceId: workspace.id })
}

/**
 * Starts an engine for the tests of one file, with its own work folder. The demo account is signed in to its
 * personal workspace.
 */
export async function startTestEngine({ isOffline = false, isSignedIn = true } = {}) {
  const workFolder = mkdtempSync(join(tmpdir(), 'quorvix-engine-'))
  const events: SchedulerEvent[] = []
  const open = () => openEngine({ workFolder, isOffline, emit: (event) => events.push(event) })
  const engine = open()
  afterAll(async () => {
    await engine.browser.close()
    rmSync(workFolder, { recursive: true })
  })
  if (isSignedIn && !isOffline) signInAsDemo(engine.wholeState)
  const port = await startServer(engine)
  return {
    ...clientOf(port),
    port,
    workFolder,
    events,
    wholeState: engine.wholeState,
    /** Switches to the demo account's workspace with the given name. */
    enter: (workspaceName?: string) => signInAsDemo(engine.wholeState, workspaceName),
    triggers: engine.triggers,
    executor: engine.executor,
    browser: engine.browser,
    /**
     * Starts a second engine, which reads the data of the first one from the disk, as after a restart.
     * Resolves to the port of the second engine.
     */
    startAgain: () => startServer(open()),
  }
}
