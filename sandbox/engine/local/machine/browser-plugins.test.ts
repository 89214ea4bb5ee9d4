/*
 * Checks that the engine reports every supported browser as having no plug-in, and that both
 * requests to install one fail with a reason.
 */
import { expect, test } from 'vitest'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()
const plugins = '/scheduler/browser/plugins'

test('the sandbox cannot install browser plug-ins, and shows an error message instead', async () => {
  const { browsers } = await engine.get<{ browsers: string[] }>(`${plugins}/get_support`)
  const statuses = await engine.post<Record<string, object>>(`${plugins}/check_status`, { browsers })
  // Without this check and the next one, the loop would also pass if the response were empty.
  expect(statuses).toHaveProperty(browsers[0]!)
  expect(Object.keys(statuses)).toHaveLength(browsers.length)
  for (const status of Object.values(statuses)) expect(status).toMatchObject({ installed: false })

  for (const action of ['install', 'install_all_updates']) {
    const installation = engine.post(`${plugins}/${action}`, { browser: 'chrome', op: 'install' })
    await expect(installation).rejects.toThrow('真实引擎')
    // `pop` removes the message, so the second action can't pass with the message of the first.
    expect(engine.events.pop()).toMatchObject({ type: 'tip', msg: expect.stringContaining('真实引擎') })
  }
})
