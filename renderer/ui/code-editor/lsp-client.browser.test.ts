/*
 * Tests `LspClient` together with the real `LspSession`, and replaces only `fetch` and the clock.
 * `createClient` records the checks, the starts and ends of sessions, and the reported results,
 * while `type` changes the code and then moves the fake clock forward. Thus the tests can compare
 * exact times in milliseconds without waiting for them.
 */
import { createDeferred } from '@/foundation/helpers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { LspClient } from './lsp-client'

type ServerResponse = object | Promise<object>

/**
 * Creates a client for a fake language server, which numbers its sessions and responds to each check with the
 * result of `check`.
 */
function createClient(check: (code: string, sessionId: string) => ServerResponse | undefined) {
  vi.useFakeTimers()
  const start = Date.now()
  const checks: { code: string; sessionId: string; at: number; signal?: AbortSignal | null }[] = []
  const sessions: unknown[] = []
  // The address and method tell the requests apart: DELETE ends a session, an address without a
  // session id starts one, and the rest are checks.
  vi.stubGlobal('fetch', async (address: string, { body, signal, method }: RequestInit) => {
    const sessionId = /session\/(\w+)/.exec(address)?.[1]
    if (method === 'DELETE') return void sessions.push(`end of ${sessionId}`)
    if (!sessionId) {
      // `push` returns the new length, so ends of sessions count too: after the start of `s1` and
      // its end, the next session is `s3`.
      const number = sessions.push(JSON.parse(String(body)))
      return { ok: true, json: async () => ({ sessionId: `s${number}` }) }
    }
    const { code } = JSON.parse(String(body))
    checks.push({ code, sessionId, at: Date.now() - start, signal })
    const response = await check(code, sessionId)
    // If `check` returns undefined, `ok` is false, which the client treats as a failed request.
    return { ok: Boolean(response), json: async () => response }
  })
  const reported: unknown[] = []
  const report = (notification: unknown) => reported.push(notification)
  const client = new LspClient(
    '',
    { locale: 'en', projectId: 'robot' },
    { onDiagnostics: report, onError: report },
  )
  onTestFinished(() => {
    client.dispose()
    vi.useRealTimers().unstubAllGlobals()
  })
  async function type(code: string, pause: number): Promise<void> {
    client.updateCode(code)
    await vi.advanceTimersByTimeAsync(pause)
  }
  return { client, sessions, checks, reported, type }
}

test('the code is sent to the language server only after the user has paused typing for 500 ms', async () => {
  const late = createDeferred<object>()
  const { checks, reported, type } = createClient((code) =>
    code === 'abc' ? late.promise : { diagnostics: [code] },
  )
  // The typing happens at 0, 100 and 200 ms, so the first check starts at 700 ms. Its answer is
  // held back until 'abcd' has been typed and checked, and must then be ignored.
  await type('a', 100)
  await type('ab', 100)
  await type('abc', 500)
  await type('abcd', 500)
  late.resolve({ diagnostics: ['abc'] })
  await vi.runAllTimersAsync()
  expect(checks).toMatchObject([
    { code: 'abc', sessionId: 's1', at: 700, signal: { aborted: true } },
    { code: 'abcd', sessionId: 's1', at: 1200 },
  ])
  expect(reported).toEqual([['abcd']])
})

test('if a session of the language server fails, LspClient checks the code in a new session', async () => {
  const { reported, type } = createClient((_, sessionId) =>
    sessionId === 's1' ? undefined : { diagnostics: [sessionId] },
  )
  // The check at 500 ms fails in `s1`. After a wait of 100 ms, it is repeated in `s2`, just within
  // the 600 ms.
  await type('a', 600)
  expect(reported).toEqual([['s2']])
})

test('if every request to the language server fails, LspClient reports an error after five attempts', async () => {
  const { client, checks, reported, type } = createClient(() => undefined)
  await type('a', 3600)
  // The waits between the attempts are 100, 200, 400 and 800 ms. After the fifth attempt, another
  // 1600 ms pass before the error is reported at 3600 ms.
  expect(checks.map(({ at }) => at)).toEqual([500, 600, 800, 1200, 2000])
  expect(reported).toEqual(['Could not connect to service'])

  await type('ab', 500)
  // The client is disposed while it waits after a failed sixth check, so neither another attempt
  // nor a second error may follow.
  client.dispose()
  await vi.runAllTimersAsync()
  expect([checks.length, reported.length]).toEqual([6, 1])
})

test('if the settings change, LspClient ends its session and checks the code again in a new session', async () => {
  const { client, sessions, reported, type } = createClient((_, sessionId) => ({ diagnostics: [sessionId] }))
  await type('a', 500)
  client.updateSettings({ strictMode: true, configOverrides: { x: 1 }, locale: 'zh', projectId: 'robot' })
  await vi.advanceTimersByTimeAsync(500)
  expect(reported).toEqual([['s1'], ['s3']])
  const request = { code: 'a', project_id: 'robot' }
  expect(sessions).toEqual([
    { ...request, locale: 'en', config_overrides: {} },
    'end of s1',
    { ...request, locale: 'zh', config_overrides: { x: 1 }, type_checking_mode: 'strict' },
  ])
})
