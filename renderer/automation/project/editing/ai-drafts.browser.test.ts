import { expect, test } from 'vitest'
import { createDeferred } from '@/foundation/helpers/promises'
import { useAtomMetaStore } from '../document/atom-meta-store'
import { useProjectDocStore } from '../document/project-doc-store'
import { createNode, openFakeRobot, type RequestFields } from '../fake-robot'
import { receiveAiDraftPayload, rejectDraftAtom } from './ai-drafts'

const atomicTree = ['Common.print', 'Code.If', 'Common.lost'].map((key) => ({ key, title: key }))

async function open(answers: Record<string, unknown> = {}) {
  const tree = { '/api/robot/atom-new/tree': JSON.stringify({ atomicTree }) }
  const robot = await openFakeRobot({ main: [createNode()], sub: [], py: '' }, { ...tree, ...answers })
  await useAtomMetaStore().atomMeta.ensureLoaded()
  return {
    ...robot,
    drafts: () => robot.flow.nodes.slice(1).map((node) => [node.alias, node.pendingConfirm]),
  }
}
const receive = (...keys: string[]) => receiveAiDraftPayload(keys.map((key) => ({ key })))

test('if the user undoes or rejects an action that the AI has proposed, the action is removed', async () => {
  const { flow, drafts } = await open()
  await receiveAiDraftPayload({ atoms: [{ key: 'Common.print' }, { key: 'Common.print', alias: 'Last' }] })
  expect(drafts()).toEqual([
    ['Print', true],
    ['Last', true],
  ])
  useProjectDocStore().undo()
  expect(drafts()).toEqual([['Print', true]])
  for (const { id } of flow.nodes) rejectDraftAtom(id)
  expect(flow.nodes).toMatchObject([{ alias: 'Common.print' }])
})

test('if the AI proposes an unknown or forbidden action, no action of the proposal is inserted', async () => {
  const { drafts, toasts, show } = await open()
  expect(await receive('Common.print', 'Code.If', 'Made.up')).toBe(0)
  expect(toasts).toEqual([expect.stringContaining('Made.up, Code.If')])
  expect(await receive('Common.print', 'Common.lost', 'Common.print')).toBe(1)
  expect(toasts).toContainEqual(expect.stringContaining('Failed to insert atom Common.lost'))
  expect(drafts()).toEqual([['Print', true]])
  await show('py')
  expect(await receive('Common.print')).toBe(0)
})

test('if two AI proposals arrive together, the first proposal is inserted before the second', async () => {
  const { drafts } = await open()
  const draftOf = (...aliases: string[]) =>
    receiveAiDraftPayload(aliases.map((alias) => ({ key: 'Common.print', alias })))
  expect(await Promise.all([draftOf('a', 'b'), draftOf('c', 'd')])).toEqual([2, 2])
  expect(drafts().map(([alias]) => alias)).toEqual(['a', 'b', 'c', 'd'])
})

test('if a flow is loading, actions proposed by the AI are inserted after loading has finished', async () => {
  const content = createDeferred<string>()
  const { process, toasts } = await open({
    '/api/robot/process/process-json': ({ processId }: RequestFields) =>
      processId === 'sub' ? content.promise : '[]',
  })
  process.openProcess('sub')
  const received = receive('Common.print')
  content.resolve('[]')
  expect([await received, toasts]).toEqual([1, [expect.stringContaining('1 AI draft')]])
})
