import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'
import type { EngineEvent } from '../../common/engine-events'
import { openEngine } from './open-engine'
import { startServer } from './server'

async function dataOf<T>(response: Response): Promise<T> {
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const { code, data, message } = await response.json()
  if (code !== '000000') throw new Error(`${code}: ${message}`)
  return data
}

/** Requests as the pages send them; a failing envelope rejects with its code and message. */
export function clientOf(port: number) {
  const headers = { 'Content-Type': 'application/json' }
  const url = (path: string, query?: Record<string, string>) =>
    `http://localhost:${port}${path}${query ? `?${new URLSearchParams(query)}` : ''}`
  const postJson = (path: string, body: object) =>
    fetch(url(path), { method: 'POST', headers, body: JSON.stringify(body) })
  return {
    url,
    /** Reaches the test controls, which answer without an envelope. */
    steer: postJson,
    get: async <T>(path: string, query?: Record<string, string>) => dataOf<T>(await fetch(url(path, query))),
    post: async <T>(path: string, body: object) => dataOf<T>(await postJson(path, body)),
    /** Many requests carry everything in the query, and no body under the JSON type. */
    postQuery: async <T>(path: string, query: Record<string, string>) =>
      dataOf<T>(await fetch(url(path, query), { method: 'POST', headers })),
  }
}

/** A service with a work folder of its own, for the tests of one file. */
export async function startTestEngine({ isOffline = false } = {}) {
  const workFolder = mkdtempSync(join(tmpdir(), 'quorvix-engine-'))
  afterAll(() => rmSync(workFolder, { recursive: true }))
  const events: EngineEvent[] = []
  const open = () => openEngine({ workFolder, isOffline, emit: (event) => events.push(event) })
  const engine = open()
  const port = await startServer(engine)
  /** `startAgain` gives the port of one more service, which knows what is on the disk. */
  return {
    ...clientOf(port),
    port,
    workFolder,
    events,
    timeTriggers: engine.timeTriggers,
    startAgain: () => startServer(open()),
  }
}
