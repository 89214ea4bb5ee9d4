import { expect, test } from 'vitest'
import { SAMPLE_ROBOT_ID } from '../samples/sample-workspace'
import { startTestEngine } from '../test-engine'

const engine = await startTestEngine()
const tool = { project_id: SAMPLE_ROBOT_ID, version: '1', parameters: '[]' }

test.each([
  [
    'a report',
    '/api/robot/feedback/submit',
    { categories: '[]', description: 'x', imageIds: [] },
    ['仅把反馈保存在本机'],
  ],
  ['an API key', '/api/rpa-openapi/api-keys/create', { name: 'x' }, ['仅记录此密钥']],
  [
    'a robot offered as a tool',
    '/api/rpa-openapi/workflows/upsert',
    { ...tool, status: 1 },
    ['仅记录此设置'],
  ],
  ['a robot no longer offered', '/api/rpa-openapi/workflows/upsert', { ...tool, status: 0 }, []],
])('the user is told what is only remembered: %s', async (_, path, body, told) => {
  await engine.post(path, body)
  const tips = engine.events.splice(0).map(({ msg }) => msg)
  expect(tips).toEqual(told.map((text) => expect.stringContaining(text)))
})
