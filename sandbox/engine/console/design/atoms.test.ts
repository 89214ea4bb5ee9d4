/*
 * Tests the requests about kinds of actions, favourites, AI workflows and contract checks against
 * one shared engine. English answers are fetched directly with a language header, while the
 * engine's own client receives Chinese titles. That way both languages of the same definition are
 * compared.
 */
import { expect, test } from 'vitest'
import { clientOf } from '../../client-of'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()

/**
 * Uses `fetch` so that it can set the language header, and unwraps `data` from the response
 * itself.
 */
async function requestInEnglish(path: string, body: object) {
  const headers = { 'Content-Type': 'application/json', 'Accept-Language': 'en-US' }
  const response = await fetch(engine.url(path), { method: 'POST', headers, body: JSON.stringify(body) })
  return (await response.json()).data
}

test('every action in the palette has a definition in the language of the request', async () => {
  // The tree arrives as a JSON string inside the JSON response, so it has to be parsed a second
  // time.
  const { atomicTree, atomicTreeExtend } = JSON.parse(await requestInEnglish('/api/robot/atom-new/tree', {}))
  const actionsInPalette: { key: string }[] = [...atomicTree, ...atomicTreeExtend].flatMap(
    ({ atomics }) => atomics,
  )
  // The unknown key must be skipped without an error. The comparison below also covers length and
  // order, so an extra entry for it would fail.
  const keys = [...actionsInPalette.map(({ key }) => key), 'No.such']
  const found: { atomContent: string }[] = await requestInEnglish('/api/robot/atom-new/list', { keys })
  expect(found.map(({ atomContent }) => JSON.parse(atomContent))).toMatchObject(actionsInPalette)
  expect(actionsInPalette).toContainEqual({ key: 'Code.If', title: 'If', icon: 'atom-if' })
  const [first] = await engine.post<typeof found>('/api/robot/atom-new/list', { keys: ['Code.If'] })
  expect(JSON.parse(first!.atomContent).title).toBe('如果')
})

test('the list of favourite actions contains each action only once, even after a restart', async () => {
  const addFavourite = (atomKey: string) => engine.get('/api/robot/atomLike/create', { atomKey })
  // Code.If is added twice. If both were stored, cancelling the first would leave the second in
  // the list after the restart.
  for (const key of ['Code.If', 'Common.print', 'Code.If']) await addFavourite(key)
  await expect(addFavourite('No.such')).rejects.toThrow()
  const [first] = await engine.get<{ likeId: string }[]>('/api/robot/atomLike/list')
  await engine.get('/api/robot/atomLike/cancel', { likeId: first!.likeId })
  const restarted = clientOf(await engine.startAgain())
  expect(await restarted.get('/api/robot/atomLike/list')).toMatchObject([
    { key: 'Common.print', title: '打印日志' },
  ])
})

test('the sandbox marks AI workflows as samples, and says that contract checks need the real engine', async () => {
  expect(await engine.get('/api/rpa-openapi/workflows/get-velora')).toMatchObject({
    records: [
      {
        name: expect.stringContaining('示例'),
        flowId: expect.any(String),
        inputs: [{ fileType: 'file' }, {}],
      },
    ],
  })
  // Preset factors are plain names and custom ones are objects, yet both must come back as entries
  // with a `name`.
  const custom_factors = JSON.stringify({ preset: ['甲方'], custom: [{ key: 'k', name: '期限' }] })
  const content = expect.stringContaining('real engine')
  expect(await requestInEnglish('/scheduler/validate/contract', { custom_factors })).toMatchObject([
    { name: '甲方', content },
    { name: '期限', content },
  ])
})
