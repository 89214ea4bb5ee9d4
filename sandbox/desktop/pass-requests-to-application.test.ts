import { createServer } from 'node:http'
import { chromium } from 'playwright'
import { expect, onTestFinished, test, vi } from 'vitest'
import { findChromium } from '../host/find-chromium.mjs'
import { protocol } from './protocol'
import { passRequestsToApplication } from './pass-requests-to-application'
import { defaultSession } from './session'

const POLICY = `<meta http-equiv="Content-Security-Policy" content="script-src app://parts">`

/** Opens a page from a web server, because the client's pages also come from a web server in development. */
async function openPageFromServer(content: string) {
  const server = createServer((_request, response) =>
    response.setHeader('Content-Type', 'text/html').end(content),
  )
  await new Promise<void>((resolve) => server.listen(0, 'localhost', resolve))
  const browser = await chromium.launch({ executablePath: findChromium() })
  onTestFinished(async () => {
    await browser.close()
    server.close()
  })
  const page = await browser.newPage()
  await passRequestsToApplication(await page.context().newCDPSession(page), () => true)
  const address = server.address()
  await page.goto(`http://localhost:${typeof address === 'object' && address?.port}/`)
  return page
}

test('a page from a web server can load a script from the custom URL scheme app://', async () => {
  const logError = vi.spyOn(console, 'error')
  protocol.registerSchemesAsPrivileged([{ scheme: 'app' }])
  const script = { headers: { 'Content-Type': 'text/javascript' } }
  protocol.handle('app', () => new Response('document.title = "loaded"', script))
  const { webRequest } = defaultSession
  webRequest.onHeadersReceived({ urls: ['http://localhost:*/*'] }, (_response, callback) => callback({}))

  const page = await openPageFromServer(`${POLICY}<script src="app://parts/title.js"></script>`)
  expect(await page.title()).toBe('loaded')

  // Cancel the request while the application is still checking the response.
  webRequest.onHeadersReceived({ urls: ['http://localhost:*/*'] }, (_response, callback) => {
    void page.evaluate(() => window.stop()).then(() => callback({}))
  })
  await page.evaluate(() => fetch('/').catch(() => {}))
  await page.waitForTimeout(500)
  expect(logError).not.toHaveBeenCalled()
})
