/*
 * Checks that a run is started or continued only after the save before it, and that what the user
 * does during this save can't misdirect the run. Both tests hold the save open with a deferred
 * promise, act in the meantime, then resolve the promise and look at what reached the run.
 */
import { installFakeServer } from '@/account/fake-service'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { showAtom } from '@/automation/project/editing/show-atom'
import { createNode, openFakeRobot } from '@/automation/project/fake-robot'
import { FakeRunSocket } from '@/automation/run/fake-run-socket'
import { useRunningStore } from '@/automation/run/running-store'
import { createDeferred } from '@/foundation/helpers/promises'
import { createPinia, setActivePinia } from 'pinia'
import { expect, onTestFinished, test, vi } from 'vitest'
import { storeEditsAndContinueRun, saveAndStartRun } from './saving-commands'

test('if the user continues a debug run, the client first stores the edited cells of the data table', async () => {
  vi.stubGlobal('WebSocket', FakeRunSocket)
  onTestFinished(() => void vi.unstubAllGlobals())
  installFakeServer({
    '/scheduler/executor/run': { addr: 'ws://engine/run' },
    '/scheduler/executor/stop': null,
  })
  setActivePinia(createPinia())
  const running = useRunningStore()

  async function debugToBreakpoint(): Promise<FakeRunSocket> {
    await running.start('debug', { project_id: 'a', project_name: 'A' })
    const socket = FakeRunSocket.last().accept()
    socket.sendToClient({ line_id: 'atom', debug_data: { is_break: true } })
    return socket
  }
  // Presses two continue commands while the save is held open. The returned function lets the save
  // finish and waits for both presses, so that a test can put other events in between.
  function continueTwice() {
    const cell = createDeferred()
    void useSavingStore().delayNextSave(cell.promise)
    const presses = [
      storeEditsAndContinueRun(running.nextStepDebug),
      storeEditsAndContinueRun(running.continueDebug),
    ]
    return async () => {
      cell.resolve()
      await Promise.all(presses)
    }
  }

  const first = await debugToBreakpoint()
  const storeCell = continueTwice()
  expect(first.sent).toEqual([])
  await storeCell()
  // The first press already continued the run, so the second one must not send another command.
  expect(first.sent.map(({ key }) => key)).toEqual(['next'])

  first.sendToClient({ line_id: 'atom', debug_data: { is_break: true } })
  const storeSecondCell = continueTwice()
  // Both presses still wait here while their run ends and another run stops at a breakpoint with
  // the same content. The 1 is the 'next' from before.
  await running.stopCurrentRun()
  const second = await debugToBreakpoint()
  await storeSecondCell()
  expect([first, second].map(({ sent }) => sent.length)).toEqual([1, 0])
})

test('if another flow is opened during the save before a run, the run still starts the original flow', async () => {
  const row = createNode()
  const answer = createDeferred()
  const { process, show } = await openFakeRobot(
    { main: [createNode()], sub: [row] },
    { '/api/robot/process/save': answer.promise },
  )
  await show('sub')
  await show('main')
  const started: string[] = []
  // Not awaited yet: the active flow, 'main', is read before the first wait, and 'sub' is opened
  // while the save hangs.
  const starting = saveAndStartRun(() => started.push(process.activeProcessId))
  await showAtom({ processId: 'sub', atomId: row.id })
  answer.resolve()
  await starting
  expect(started).toEqual(['main'])
})
