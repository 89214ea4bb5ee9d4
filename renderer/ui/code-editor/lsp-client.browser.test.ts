import { createDeferred } from '@/foundation/helpers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { LspClient } from './lsp-client'

type Answer = object | Promise<object>

/**
 * Creates a client for a fake language server, which numbers its sessions and responds to each check with the
 * result of `check`.
 */
function clientOn(check: (code: string, sessionId: string) => Answer | undefined) {
  vi.useFakeTimers()
  const start = Date.now()
  const checks: { code: string; sessionId: string; at: number; signal?: AbortSignal | null }[] = []
  const sessions: unknown[] = []
  vi.stubGlobal('fetch', async (address: string, { body, signal, method }: RequestInit) => {
    const sessionId = /session\/(\w+)/.exec(address)?.[1]
    if (method === 'DELETE') return void sessions.push(`end of ${sessionId}`)
    if (!sessionId) {
      const number = sessions.push(JSON.parse(String(body)))
      return { ok: true, json: async () => ({ sessionId: `s${number}` }) }
    }
    const { code } = JSON.parse(String(body))
    checks.push({ code, sessionId, at: Date.now() - start, signal })
    const answer = await check(code, sessionId)
    return { ok: Boolean(answer), json: async () => answer }
  })
  const told: unknown[] = []
  const tell = (news: unknown) => told.push(news)
  const client = new LspClient(
    '',
    { locale: 'en', projectId: 'robot' },
    { onDiagnostics: tell, onError: tell },
  )
  onTestFinished(() => {
    client.dispose()
    vi.useRealTimers().unstubAllGlobals()
  })
  async function type(code: string, pause: number): Promise<void> {
    client.updateCode(code)
    await vi.advanceTimersByTimeAsync(pause)
  }
  return { client, sessions, checks, told, type }
}

test('fast typing is checked once, and the question about an older text is withdrawn', async () => {
  const late = createDeferred<object>()
  const { checks, told, type } = clientOn((code) => (code === 'abc' ? late.promise : { diagnostics: [code] }))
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
  expect(told).toEqual([['abcd']])
})

test('a session that fails is replaced', async () => {
  const { told, type } = clientOn((_, sessionId) =>
    sessionId === 's1' ? undefined : { diagnostics: [sessionId] },
  )
  await type('a', 600)
  expect(told).toEqual([['s2']])
})

test('a service that is down is tried five times, and no more once the editor is gone', async () => {
  const { client, checks, told, type } = clientOn(() => undefined)
  await type('a', 3600)
  expect(checks.map(({ at }) => at)).toEqual([500, 600, 800, 1200, 2000])
  expect(told).toEqual(['Could not connect to service'])

  await type('ab', 500)
  client.dispose()
  await vi.runAllTimersAsync()
  expect([checks.length, told.length]).toEqual([6, 1])
})

test('other settings end the session, and the text is checked again in a new one', async () => {
  const { client, sessions, told, type } = clientOn((_, sessionId) => ({ diagnostics: [sessionId] }))
  await type('a', 500)
  client.updateSettings({ strictMode: true, configOverrides: { x: 1 }, locale: 'zh', projectId: 'robot' })
  await vi.advanceTimersByTimeAsync(500)
  expect(told).toEqual([['s1'], ['s3']])
  const request = { code: 'a', project_id: 'robot' }
  expect(sessions).toEqual([
    { ...request, locale: 'en', config_overrides: {} },
    'end of s1',
    { ...request, locale: 'zh', config_overrides: { x: 1 }, type_checking_mode: 'strict' },
  ])
})
