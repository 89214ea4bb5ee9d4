import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { installClient } from './installed-client.ts'

/**
 * A script that replaces the installer of a new version. It writes to a file how many engines of this client
 * are still running.
 */
const installer = `#!/bin/sh
ps auxww | grep -c "[r]ozovovidor.*$RESOURCES" > "$XDG_CACHE_HOME/engines"
`
const sha512 = createHash('sha512').update(installer).digest('base64')
const release = `version: 9.0.0
releaseDate: '2030-01-02'
releaseNotes: Faster
path: Quorvix.AppImage
sha512: ${sha512}
files: [{ url: Quorvix.AppImage, sha512: ${sha512}, size: ${installer.length} }]
`
const files: Record<string, string> = {
  '/download/latest-linux.yml': release,
  '/download/Quorvix.AppImage': installer,
}

const feed = createServer((request, response) => {
  const file = files[request.url?.split('?')[0] ?? '']
  response.writeHead(file ? 200 : 404).end(file)
})
await new Promise<void>((resolve) => feed.listen(0, '127.0.0.1', resolve))
const { port } = feed.address() as AddressInfo

const client = installClient(`update_feed_url: http://127.0.0.1:${port}/download\n`)
writeFileSync(join(client.resources, 'app-update.yml'), 'provider: generic\nupdaterCacheDirName: updates\n')

afterAll(async () => {
  await client.remove()
  feed.close()
})

test('an update of the client is installed only after the engine has stopped', async () => {
  const program = join(client.resources, 'Quorvix.AppImage')
  writeFileSync(program, 'old')
  const ended = client.run({ APPIMAGE: program, XDG_CACHE_HOME: client.work, RESOURCES: client.resources })
  const pages = await client.openPages()
  const page = await vi.waitUntil(() => pages().find((one) => one.url().endsWith('/boot.html')))
  await page.evaluate(() => {
    const heard: Record<string, unknown> = {}
    Object.assign(window, { heard })
    for (const channel of ['update-available', 'update-downloaded', 'update-error'] as const) {
      window.desktopBridge?.ipc.on(channel, (_event, text) => (heard[channel] = JSON.parse(text)))
    }
  })
  const manifest = { version: '9.0.0', date: '2030-01-02', body: 'Faster' }
  expect(await page.evaluate(() => window.desktopBridge?.ipc.invoke('check-for-updates'))).toMatchObject({
    couldUpdate: true,
    manifest,
  })
  await vi.waitFor(async () =>
    expect(await page.evaluate(() => Reflect.get(window, 'heard'))).toEqual({
      'update-available': manifest,
      'update-downloaded': manifest,
    }),
  )

  await page.evaluate(() => window.desktopBridge?.ipc.invoke('main_window_onload'))
  await vi.waitUntil(() => client.log().includes('scheduler message'))
  await page.evaluate(() => window.desktopBridge?.ipc.send('quit-and-install-updates'))
  expect((await ended).code).toBe(0)
  const engines = join(client.work, 'engines')
  await vi.waitUntil(() => existsSync(engines) && readFileSync(engines, 'utf8'))
  expect(readFileSync(engines, 'utf8')).toBe('0\n')
})
