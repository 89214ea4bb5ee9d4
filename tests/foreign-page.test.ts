import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, expect, test, vi } from 'vitest'
import { clientOf } from '../sandbox/engine/client-of.ts'
import { installClient } from './installed-client.ts'

const client = installClient('remote_addr: http://localhost/\n')
const foreignSite = createServer((_request, response) =>
  response.setHeader('Content-Type', 'text/html').end('<title>Foreign</title>'),
)
await new Promise<void>((resolve) => foreignSite.listen(0, '127.0.0.1', resolve))

afterAll(async () => {
  await client.remove()
  foreignSite.close()
})

test("an iframe from another origin can't call the client's main process or read the engine's responses", async () => {
  void client.run({ QUORVIX_TEST_CONTROLS: '1' })
  const pages = await client.openPages()
  const main = await vi.waitUntil(() => pages().find((page) => page.url().endsWith('/boot.html')))

  const routePort = await vi.waitUntil(() => main.evaluate(() => localStorage.getItem('route_port')))

  // Switch off the Content Security Policy of the client's pages, which would block a foreign frame.
  const cdp = await main.context().newCDPSession(main)
  await cdp.send('Page.setBypassCSP', { enabled: true })
  await main.reload()
  const { port } = foreignSite.address() as AddressInfo
  await main.evaluate((address) => {
    const frame = document.createElement('iframe')
    frame.src = address
    document.body.append(frame)
  }, `http://127.0.0.1:${port}/`)
  const foreign = await vi.waitUntil(() => main.frames().find((frame) => frame.url().includes(`:${port}/`)))
  await foreign.waitForLoadState()

  const getBridgeTypes = () => [typeof window.desktopBridge, typeof Reflect.get(window, 'desktopCall')]
  expect(await main.evaluate(getBridgeTypes)).toEqual(['object', 'undefined'])
  expect(await foreign.evaluate(getBridgeTypes)).toEqual(['undefined', 'undefined'])

  // The foreign page can't read responses of the engine's local server either, even if this server accepts
  // requests from every page.
  const service = clientOf(Number(routePort))
  await service.steer('/test/unguarded', {})
  const canRead = (address: string) =>
    fetch(address, { headers: { 'X-Requested-With': 'XMLHttpRequest' } }).then(
      () => true,
      () => false,
    )
  const address = service.url('/scheduler/executor/status')
  expect(await main.evaluate(canRead, address)).toBe(true)
  expect(await foreign.evaluate(canRead, address)).toBe(false)
})
