/*
 * Sends uploads that break off at different points and checks that each is refused without leaving
 * a file behind.
 */
import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()
/**
 * The closing boundary is missing, so every body built from this is incomplete. Its first 30
 * characters end after "Content-Disposition: form", inside the header.
 */
const partHeader = '--b\r\nContent-Disposition: form-data; name="file"; filename="a.png"\r\n\r\n'

test.each([
  ['the body ends in the header of the file', partHeader.slice(0, 30)],
  ['the body contains only a part of a small file', `${partHeader}half`],
  ['the body contains only a part of a large file', partHeader + 'x'.repeat(1_000_000)],
])(
  'if an upload request is incomplete, the server returns the status 400 and stores no file: %s',
  async (_, body) => {
    const headers = { 'Content-Type': 'multipart/form-data; boundary=b' }
    const response = await fetch(engine.url('/api/resource/file/upload'), { method: 'POST', headers, body })
    expect(response.status).toBe(400)
    expect(readdirSync(engine.wholeState.uploadFolder)).toEqual([])
  },
)
