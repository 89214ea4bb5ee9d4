import { expect, test } from 'vitest'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()
const keys = '/api/rpa-openapi/api-keys'
const list = async (path: string) =>
  (await engine.get<{ records: { id: string }[] }>(`${keys}/${path}`)).records

test('a full API key is returned when the key is created, but is neither listed nor stored', async () => {
  const { api_key } = await engine.post<{ api_key: string }>(`${keys}/create`, { name: 'Reports' })
  const listed = await list('get')
  expect(listed).toMatchObject([{ name: 'Reports', api_key: expect.stringContaining(api_key.slice(-4)) }])
  expect(JSON.stringify([listed, engine.wholeState.apiKeys.all()])).not.toContain(api_key)
  await engine.post(`${keys}/remove`, { id: listed[0]?.id })
  expect(await list('get')).toEqual([])
})

test('the API key of an AI agent cannot be read or changed from another workspace', async () => {
  const key = { name: 'Agent', app_id: 'app', api_key: 'first-key', api_secret: 'first-secret' }
  const { id } = await engine.post<{ id: string }>(`${keys}/create-velora`, key)
  const edited = { ...key, id, api_secret: 'second-secret' }
  await engine.post(`${keys}/update-velora`, edited)
  expect(await list('get-velora')).toEqual([edited])
  expect(JSON.stringify(engine.wholeState.agentKeys.all())).not.toMatch(/first-key|second-secret/)

  await engine.enter('东方贸易')
  expect(await list('get-velora')).toEqual([])
  await expect(engine.post(`${keys}/update-velora`, edited)).rejects.toThrow()
})
