import type { Page } from 'playwright'
import { clientOf } from '../../sandbox/engine/client-of.ts'
import { print } from '../../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../../sandbox/engine/test-robots.ts'
import { openWindow, startSharedClient, signInDemoAccount } from './client.ts'
import { createLogLine, serveLongLog } from './serve-long-log.ts'
import { measureScriptSize } from './page-load.ts'
import type { Benchmark, SizeLimit } from './benchmark.ts'
import { openRequestBenchmarkPage } from './services.ts'

const FRAMES = 50_000

let flood: Promise<string> | undefined
const floodAddress = () => (flood ??= serveLongLog(FRAMES))

/**
 * Opens the editor with its log. If a robot is started in this editor, it isn't really run. Instead, the
 * editor receives the long log that `serve-long-log.ts` sends.
 */
async function openEditor(): Promise<Page> {
  const page = await openWindow({ ...(await signInDemoAccount()), i18nextLng: 'en-US' })
  const { robotId } = await storeRobot(clientOf((await startSharedClient()).port), 'Flood', [print('line')])
  const json = { code: '000000', data: { addr: await floodAddress() } }
  await page.route('**/scheduler/executor/run', (route) => route.fulfill({ json }))
  await page.addInitScript(() => {
    window.WebSocket = class extends WebSocket {
      constructor(url: string | URL) {
        super(url)
        performance.mark('connected')
      }
    }
  })
  await page.goto(`index.html#/arrange/editorPage?projectId=${robotId}&projectName=Flood`)
  await page.getByRole('tab', { name: 'Log' }).click()
  await page.getByText('No logs yet').filter({ visible: true }).waitFor()
  return page
}

let editor: Promise<Page> | undefined

/**
 * Starts a run. Measures the milliseconds from the connection until the last log line is displayed, and the
 * longest time in which the page was not drawn again.
 */
async function runFlood(): Promise<{ shown: number; longestPause: number }> {
  const page = await (editor ??= openEditor())
  const run = page.getByRole('toolbar').getByRole('button', { name: 'Run', exact: true })
  await page.getByRole('button', { name: 'Clear log' }).click()
  await page.getByText('No logs yet').filter({ visible: true }).waitFor()
  // Wait for a moment. Otherwise the toolbar would ignore the next click as a part of a double click.
  await page.waitForTimeout(1500)
  const measured = page.evaluate(async (lastLine) => {
    performance.clearMarks('connected')
    const connectedAt = () => performance.getEntriesByName('connected')[0]?.startTime ?? Infinity
    let longestPause = 0
    for (let before = performance.now(); ;) {
      await new Promise(requestAnimationFrame)
      const now = performance.now()
      longestPause = Math.max(longestPause, now - Math.max(before, connectedAt()))
      before = now
      if (document.querySelector('.bottom-panel')?.textContent.includes(lastLine)) {
        return { shown: now - connectedAt(), longestPause }
      }
    }
  }, createLogLine(FRAMES))
  await run.click()
  const times = await measured
  await run.waitFor()
  return times
}

const bareSocket = async () =>
  (await openRequestBenchmarkPage()).evaluate((run) => window.measurements.webSocket(run), {
    url: await floodAddress(),
    frames: FRAMES,
  })

export const runLog: Benchmark = {
  name: "a run's 50,000 log frames on the screen / taken by a bare WebSocket",
  limit: 1.5,
  measure: async () => (await runFlood()).shown,
  baseline: bareSocket,
}

export const stopDuringRunLog: Benchmark = {
  name: "the longest that Stop waits during a run's 50,000 log frames / taken by a bare WebSocket",
  limit: 0.5,
  measure: async () => (await runFlood()).longestPause,
  baseline: bareSocket,
}

export const logWindowScripts: SizeLimit = {
  name: "the scripts of a run's log window, in English",
  limit: 150,
  measure: () =>
    measureScriptSize({ address: 'logwin.html', awaited: 'footer button', stored: { i18nextLng: 'en-US' } }),
}
