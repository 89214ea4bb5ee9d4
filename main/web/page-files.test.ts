/*
 * Tests the search for plug-ins and the mapping of `rpa:` addresses to files, with a real
 * temporary folder as the app folder. The first test fills the plug-in list in `plugins.ts`, and
 * the address cases with the host `extensions` use that list, so the order of the tests matters.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { findPageFile } from './page-scheme'
import { loadExtensions, updatePluginList } from './plugins'

/**
 * Runs before the static imports, so the mocked app path is known when the tested modules load.
 * For the same reason it has to import `node:fs` and `node:os` itself.
 */
const { appPath } = await vi.hoisted(async () => {
  const { mkdtempSync } = await import('node:fs')
  const { tmpdir } = await import('node:os')
  return { appPath: mkdtempSync(`${tmpdir()}/quorvix-`) }
})
vi.mock('electron', () => ({ app: { isPackaged: false, getAppPath: () => appPath } }))

const plugins = join(appPath, 'extensions')

function addPlugin(folder: string, manifest: string): void {
  mkdirSync(join(plugins, folder), { recursive: true })
  writeFileSync(join(plugins, folder, 'mf-manifest.json'), manifest)
}

const manifest = (name: string, publicPath = `rpa://extensions/${name}/`) =>
  JSON.stringify({ name, metaData: { publicPath, buildInfo: { buildVersion: '1.2' } } })

test('if the manifest of a plug-in is invalid, an error is logged and the plug-in is not listed', async () => {
  const loggedErrors = vi.spyOn(console, 'error').mockImplementation(() => {})
  // The folder's name differs from the plug-in's name on purpose: addresses contain the name from
  // the manifest, which must lead to `mail-folder`.
  addPlugin('mail-folder', manifest('mail'))
  addPlugin('broken', '{"name": ')
  addPlugin('unbuilt', '{"name": "unbuilt"}')
  addPlugin('web', manifest('web', 'https://example.com/web/'))
  // An empty folder and a plain file have no readable manifest, so they are skipped without an
  // error, as is the missing folder `nowhere`.
  mkdirSync(join(plugins, 'empty'))
  writeFileSync(join(plugins, 'readme.txt'), '')
  await updatePluginList([plugins, join(appPath, 'nowhere')])

  expect(loadExtensions()).toEqual([
    { name: 'mail', version: '1.2', entry: 'rpa://extensions/mail/mf-manifest.json', enabled: true },
  ])
  // Sorted, because the manifests are read in parallel and their errors can arrive in any order.
  expect(loggedErrors.mock.calls.map(([text]) => text).sort()).toEqual([
    `Error parsing manifest at ${join(plugins, 'broken/mf-manifest.json')}:`,
    `Error parsing manifest at ${join(plugins, 'unbuilt/mf-manifest.json')}:`,
    `Error parsing manifest at ${join(plugins, 'web/mf-manifest.json')}:`,
  ])
})

// The URL parser doesn't treat `%2F` as a separator, so `..%2Fmain` is still intact when
// `findPageFile` decodes it to `../main`. The path then leads out of `renderer`, and the result is
// undefined.
test.each([
  ['rpa://localhost/boot.html', 'renderer/boot.html'],
  ['rpa://elsewhere/assets/a%20b.js?v=1', 'renderer/assets/a b.js'],
  ['rpa://localhost/%E5%9B%BE.png', 'renderer/图.png'],
  ['rpa://localhost/..%2Fmain/main.cjs', undefined],
  ['rpa://localhost/%2E%2E%2F%2E%2E%2Fetc/passwd', undefined],
  ['rpa://extensions/mail/assets/a.js', 'extensions/mail-folder/assets/a.js'],
  ['rpa://extensions/mail/..%2Fbroken/mf-manifest.json', undefined],
  ['rpa://extensions/unknown/a.js', undefined],
])('for the address %s, findPageFile returns this path in the app folder: %s', (address, file) => {
  expect(findPageFile(address)).toBe(file && join(appPath, file))
})
