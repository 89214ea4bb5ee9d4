import { expect, test, vi } from 'vitest'
import { listenRender } from './ipc'

const handlers = vi.hoisted(() => new Map<string, (event: unknown) => unknown>())
vi.mock('electron', () => ({
  app: { isPackaged: true, getAppPath: () => '/resources/app', getPath: () => '/work' },
  BrowserWindow: { fromWebContents: () => null },
  ipcMain: { handle: handlers.set.bind(handlers), on: handlers.set.bind(handlers) },
}))
vi.mock('electron-updater', () => ({}))

listenRender({ remote_addr: 'https://console.example/' })

test("the IPC channel get-app-config returns the configuration to the client's own pages", async () => {
  const config = handlers.get('get-app-config')?.({ senderFrame: { url: 'rpa://localhost/index.html#/a' } })
  expect(await config).toMatchObject({ remote_addr: 'https://console.example/' })
})

test.each([
  'https://example.com/',
  'https://localhost/index.html',
  'rpa://extensions/some/page.html',
  'rpa://localhost.example.com/',
  'http://localhost:1420/index.html',
  'about:blank',
  undefined,
])("every IPC channel throws an error if the sender isn't a page of the client: %s", (url) => {
  for (const [channel, handler] of handlers) {
    expect(() => handler({ senderFrame: url && { url } }), channel).toThrow('Only pages of the client are')
  }
})
