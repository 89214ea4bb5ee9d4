/*
 * Compares the text of `build/installer.nsh` with the macros made for it and with the NSIS
 * templates of electron-builder. The script is read once, when the module loads, and both tests
 * only search that text, so no installer runs.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { installedFiles } from './installed-files.ts'

const script = readFileSync('build/installer.nsh', 'utf8')

test('the installer removes what it has installed, and never the folder with all that lies in it', () => {
  expect(installedFiles(['Quorvix.exe', 'resources'])).toMatch(/DO} "Quorvix.exe"\n.*DO} "resources"\n/)
  expect(script).toContain('!insertmacro eachInstalled removeInstalled')
  const removals = [...script.matchAll(/(?:RMDir \/r|Delete) "(.*)"/g)].map(([, path]) => path)
  // Without this line, the next check would also pass if the pattern found no removal at all.
  expect(removals.length).toBeGreaterThan(0)
  expect(removals).not.toContain('$INSTDIR')
})

test("its maker still asks for all that it is told in the client's own script", () => {
  const templates = 'node_modules/app-builder-lib/templates/nsis'
  const asked = readdirSync(templates)
    .filter((name) => /\.ns[hi]$/.test(name))
    .map((name) => readFileSync(`${templates}/${name}`, 'utf8'))
    .join('\n')
  const told = [...script.matchAll(/!macro (custom\w+)/g)].map(([, name]) => name)
  expect(told).toEqual(['customPageAfterChangeDir', 'customRemoveFiles'])
  for (const name of told) expect(asked).toContain(`!insertmacro ${name}`)
})
