/*
 * Checks the path that unsaved edits take from the stores into the session storage and back into a
 * reopened robot. `signOutWhileTyping` prepares most of the tests: it leaves one save without a
 * response, types again, collects the work while the robot is open, and then closes it. The tests
 * vary what the next opening meets, such as another account or a changed flow on the server. The
 * last two cover changes that are only named in a message.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { saveTenantId } from '@/account/auth/stored-tenant'
import { useUserStore } from '@/account/user-store'
import type { SavedNode } from '@/automation/flow/flow-node'
import { createDeferred } from '@/foundation/helpers/promises'
import {
  finishWorkAfterSessionEnd,
  registerUnsavedWork,
  storeAndReportPageWork,
} from '@/foundation/page/unsaved-work'
import { createNode, openFakeRobot, type RequestFields } from '../fake-robot'
import { useModuleStore } from './module-store'
import { closeProject, openProject } from './open-project'
import { useProjectDocStore } from './project-doc-store'
import { useRobotWorkStore } from './robot-work-store'
import { useSavingStore } from './saving-store'

const SAVE = '/api/robot/process/save'

const ann = { name: 'Ann', loginName: 'ann', phone: '1' }
const textOf = (nodes: readonly SavedNode[]) => nodes[0]?.inputList?.[0]?.value

beforeEach(() => sessionStorage.clear())

/**
 * Opens a robot, and edits its flow and its Python module. Then simulates that the session expires before
 * these edits are saved.
 */
async function signOutWhileTyping() {
  const robot = await openFakeRobot({ main: [createNode('Common.print', 'stored')], py: 'stored' })
  const { flow, process, show, answers, usual } = robot
  useUserStore().currentUserInfo = ann
  saveTenantId('home')
  await show('py')
  // The flow is shown last, because the form edits below go to the active flow.
  await show('main')
  flow.setFormItemValue('text', 'sent', flow.activeId!)
  let sent = ''
  // After this failure the server may hold 'stored' or 'sent', so the saving store keeps both as
  // possible versions beside the unsaved 'typed'.
  answers[SAVE] = ({ processJson = '' }: RequestFields) => {
    sent = processJson
    return new Error('timeout')
  }
  await expect(useSavingStore().saveProject()).rejects.toThrow()
  answers[SAVE] = usual[SAVE]
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  useModuleStore().setCodeText('py', 'typed')
  const stop = registerUnsavedWork({ isDirty: () => true, getWorkToKeep: useRobotWorkStore().getWorkToKeep })
  // Must run before `closeProject`, because `getWorkToKeep` reads the ids, names and texts from
  // the open robot.
  const note = storeAndReportPageWork()
  stop()
  const { project } = process
  closeProject()
  return {
    ...robot,
    note,
    /** The flow as the client has sent it in a save request that got no response. */
    sent,
    async reopen() {
      // Emptied in place, because the tests hold the same array as `toasts`.
      robot.toasts.length = 0
      await openProject(project)
      await expect.poll(() => process.findItem('main')?.isLoading).toBe(false)
    },
  }
}

test('if the session has expired, unsaved changes are restored when the robot is opened again', async () => {
  const { note, reopen, flow, process, storedNodes, stored } = await signOutWhileTyping()
  expect(note).toContain('"Robot"')
  await reopen()
  // The test doesn't show 'py' after reopening. It is loaded because the session storage holds
  // work for it, and nothing awaits that load, so the marks are polled.
  await expect.poll(() => process.processList.map(({ isSaveing }) => isSaveing)).toEqual([true, true])
  expect([textOf(flow.nodes), useModuleStore().textOf('py')]).toEqual(['typed', 'typed'])
  useProjectDocStore().undo()
  expect(textOf(flow.nodes)).toBe('stored')
  useProjectDocStore().redo()
  await useSavingStore().saveProject()
  expect([textOf(storedNodes()), stored.get('py')]).toEqual(['typed', 'typed'])

  closeProject()
  // The kept text was used up by the first reopening, so 'typed' must not come back as an edit of
  // this later code.
  stored.set('py', 'later')
  await reopen()
  expect(useSavingStore().hasUnsaved).toBe(false)
})

test.each([
  ['another account', () => (useUserStore().currentUserInfo = { ...ann, phone: '2' })],
  ['another workspace', () => saveTenantId('office')],
])("if the session has expired, the unsaved changes of a robot aren't restored for %s", async (_, change) => {
  const { reopen, flow } = await signOutWhileTyping()
  change()
  await reopen()
  expect(textOf(flow.nodes)).toBe('stored')
  // Opening the robot under the other identity must leave the kept work in place, so that the
  // first one still gets it back.
  closeProject()
  useUserStore().currentUserInfo = ann
  saveTenantId('home')
  await reopen()
  expect(textOf(flow.nodes)).toBe('typed')
})

test.each([
  ['the server has stored an earlier save', 'sent', 'typed'],
  ['another user has changed the flow', 'theirs', 'theirs'],
])(
  'after the sign-in, unsaved changes are restored unless another user has changed the flow: %s',
  async (_, storedSince, shown) => {
    const { reopen, flow, process, stored, sent, toasts } = await signOutWhileTyping()
    // With 'sent' this changes nothing, so the server holds a version that the client knows.
    // 'theirs' matches neither 'stored' nor 'sent', so it counts as newer.
    stored.set('main', sent.replace('sent', storedSince))
    await reopen()
    expect(textOf(flow.nodes)).toBe(shown)
    expect(toasts.join()).toContain(shown === 'typed' ? 'are back' : 'changed elsewhere')
    if (shown === 'typed') return
    expect(process.findItem('main')?.isSaveing).toBe(false)
    // `restoreWork` performs the kept text first and the server's nodes second, so one undo step
    // leads back to 'typed'.
    useProjectDocStore().undo()
    expect(textOf(flow.nodes)).toBe('typed')
  },
)

test('if the session storage is full, a message names the flows whose changes may be lost', async () => {
  const setItem = Storage.prototype.setItem
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, value) {
    if (key.startsWith('unsaved')) throw new DOMException('Full', 'QuotaExceededError')
    setItem.call(this, key, value)
  })
  const { note } = await signOutWhileTyping()
  expect(note).toBe(
    'Your last changes to "Main process, py" may be missing. Please check them after the sign-in.',
  )
})

test('if the server rejects a change because the session has expired, a message names this change', async () => {
  await openFakeRobot({ main: [] })
  const saving = useSavingStore()
  const { finishWithoutSession } = saving
  const stop = registerUnsavedWork({
    isDirty: () => false,
    finishWithoutSession,
    getWorkToKeep: useRobotWorkStore().getWorkToKeep,
  })
  const refusal = createDeferred()
  const change = saving.delayNextSave(refusal.promise, 'g_city')
  // Started before the refusal, so that the change is still pending when the session ends.
  const finished = finishWorkAfterSessionEnd()
  refusal.reject(new Error('401'))
  await expect(change).rejects.toThrow()
  await finished
  expect(storeAndReportPageWork()).toContain('"g_city" may be missing')
  stop()
})
