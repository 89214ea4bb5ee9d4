import { afterEach, expect, test, vi } from 'vitest'
import { isBrowserEnv, utilsManager, windowManager } from './platform'

afterEach(() => vi.restoreAllMocks())

test('if the page runs in a browser instead of Electron, utilsManager.invoke rejects with an error', async () => {
  expect(isBrowserEnv).toBe(true)
  expect(await windowManager.createWindow({ url: '/batch.html' })).toBe(1)
  expect(await utilsManager.pathJoin(['a/', '/b', 'c'])).toBe('a/b/c')
  await expect(utilsManager.invoke('get-app-config')).rejects.toThrow(
    'invoke is not supported in browser environment',
  )
})

test('if the page runs in an ordinary browser, saveFile downloads the file', async () => {
  const saved: { name: string; type: string | null; text: string }[] = []
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    const name = this.download
    void fetch(this.href).then(async (response) => {
      // Read the type from the response, because the type of the blob sometimes lacks the charset.
      saved.push({ name, type: response.headers.get('content-type'), text: await response.text() })
    })
  })
  expect(await utilsManager.saveFile('表.csv', 'a,b')).toBe(true)
  await vi.waitFor(() =>
    expect(saved).toEqual([{ name: '表.csv', type: 'text/csv;charset=utf-8;', text: 'a,b' }]),
  )
})
