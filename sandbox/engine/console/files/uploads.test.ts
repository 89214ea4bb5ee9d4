import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()
const head = '--b\r\nContent-Disposition: form-data; name="file"; filename="a.png"\r\n\r\n'

test.each([
  ['in the head of its part', head.slice(0, 30)],
  ['in a small file', `${head}half`],
  ['in a large file', head + 'x'.repeat(1_000_000)],
])('a body that ends %s is refused and leaves nothing', async (_, body) => {
  const headers = { 'Content-Type': 'multipart/form-data; boundary=b' }
  const response = await fetch(engine.url('/api/resource/file/upload'), { method: 'POST', headers, body })
  expect(response.status).toBe(400)
  expect(readdirSync(engine.wholeState.uploadFolder)).toEqual([])
})
