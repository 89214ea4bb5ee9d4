/*
 * Sends requests that the sandbox only records, and checks which messages the engine emits for the
 * user. All rows of the table share one engine and its list of events, so each row has to take its
 * own events out of that list.
 */
import { expect, test } from 'vitest'
import { SAMPLE_ROBOT_ID } from '../samples/sample-workspace'
import { startTestEngine } from '../test-engine'

const engine = await startTestEngine()
const tool = { project_id: SAMPLE_ROBOT_ID, version: '1', parameters: '[]' }

test.each([
  [
    'feedback',
    '/api/robot/feedback/submit',
    { categories: '[]', description: 'x', imageIds: [] },
    ['仅把反馈保存在本机'],
  ],
  ['an API key', '/api/rpa-openapi/api-keys/create', { name: 'x' }, ['仅记录此密钥']],
  [
    'permission for other programs to call a robot',
    '/api/rpa-openapi/workflows/upsert',
    { ...tool, status: 1 },
    ['仅记录此设置'],
  ],
  [
    'no message if other programs lose the permission to call a robot',
    '/api/rpa-openapi/workflows/upsert',
    { ...tool, status: 0 },
    [],
  ],
])(
  'a message warns the user if a request has no real effect in the sandbox: %s',
  async (_, path, body, expectedMessages) => {
    await engine.post(path, body)
    // `splice(0)` also empties the list. Otherwise the next row would see these messages again.
    const messages = engine.events.splice(0).map(({ msg }) => msg)
    expect(messages).toEqual(expectedMessages.map((text) => expect.stringContaining(text)))
  },
)
