import { beforeEach, expect, test, vi } from 'vitest'
import { saveTenantId } from '@/account/auth/stored-tenant'
import { useUserStore } from '@/account/user-store'
import type { SavedNode } from '@/automation/flow/flow-node'
import { takeNote } from '@/foundation/page/next-page-note'
import { nodeOf, openFakeRobot, type Fields } from '../fake-robot'
import { announce } from './document-events'
import { useModuleStore } from './module-store'
import { closeProject, openProject } from './open-project'
import { useProjectDocStore } from './project-doc-store'
import { useSavingStore } from './saving-store'

const SAVE = '/api/robot/process/save'

const ann = { name: 'Ann', loginName: 'ann', phone: '1' }
const textOf = (nodes: readonly SavedNode[]) => nodes[0]?.inputList?.[0]?.value

beforeEach(() => sessionStorage.clear())

/** A robot with an unsaved text in its process and in its module, from which the page goes to the sign-in. */
async function signOutWhileTyping() {
  const robot = await openFakeRobot({ main: [nodeOf('Common.print', 'stored')], py: 'stored' })
  const { flow, process, show, answers, usual } = robot
  useUserStore().currentUserInfo = ann
  saveTenantId('home')
  await show('py')
  await show('main')
  flow.setFormItemValue('text', 'sent', flow.activeId!)
  let sent = ''
  answers[SAVE] = ({ processJson = '' }: Fields) => {
    sent = processJson
    return new Error('timeout')
  }
  await expect(useSavingStore().saveProject()).rejects.toThrow()
  answers[SAVE] = usual[SAVE]
  flow.setFormItemValue('text', 'typed', flow.activeId!)
  useModuleStore().setCodeText('py', 'typed')
  announce('signingInAgain')
  const { project } = process
  closeProject()
  return {
    ...robot,
    /** The text of the save that went unanswered. */
    sent,
    async reopen() {
      robot.toasts.length = 0
      await openProject(project)
      await expect.poll(() => process.findItem('main')?.isLoading).toBe(false)
    },
  }
}

test('what was unsaved when the session ran out comes back as an edit, once', async () => {
  const { reopen, flow, process, storedNodes, stored } = await signOutWhileTyping()
  expect(takeNote()).toContain('"Robot"')
  await reopen()
  await expect.poll(() => process.processList.map(({ isSaveing }) => isSaveing)).toEqual([true, true])
  expect([textOf(flow.nodes), useModuleStore().textOf('py')]).toEqual(['typed', 'typed'])
  useProjectDocStore().undo()
  expect(textOf(flow.nodes)).toBe('stored')
  useProjectDocStore().redo()
  await useSavingStore().saveProject()
  expect([textOf(storedNodes()), stored.get('py')]).toEqual(['typed', 'typed'])

  closeProject()
  stored.set('py', 'later')
  await reopen()
  expect(useSavingStore().hasUnsaved).toBe(false)
})

test.each([
  ['another account', () => (useUserStore().currentUserInfo = { ...ann, phone: '2' })],
  ['another workspace', () => saveTenantId('office')],
])('%s gets nothing of it, and leaves it for its owner', async (_, change) => {
  const { reopen, flow } = await signOutWhileTyping()
  change()
  await reopen()
  expect(textOf(flow.nodes)).toBe('stored')
  closeProject()
  useUserStore().currentUserInfo = ann
  saveTenantId('home')
  await reopen()
  expect(textOf(flow.nodes)).toBe('typed')
})

test.each([
  ['the unanswered save has arrived', 'sent', 'typed'],
  ['someone else has changed the flow', 'theirs', 'theirs'],
])('when %s meanwhile, "%s" becomes "%s"', async (_, storedSince, shown) => {
  const { reopen, flow, stored, sent, toasts } = await signOutWhileTyping()
  stored.set('main', sent.replace('sent', storedSince))
  await reopen()
  expect(textOf(flow.nodes)).toBe(shown)
  expect(toasts.join()).toContain(shown === 'typed' ? 'are back' : 'changed elsewhere')
})

test('what has no room says so', async () => {
  const setItem = Storage.prototype.setItem
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, value) {
    if (key.startsWith('unsaved')) throw new DOMException('Full', 'QuotaExceededError')
    setItem.call(this, key, value)
  })
  await signOutWhileTyping()
  expect(takeNote()).toBe('Your unsaved changes to Main process, py could not be kept.')
})
