import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { createInstallerMacros } from './installer-macros.ts'

const script = readFileSync('build/installer.nsh', 'utf8')

test('the installer removes each file that it has installed, and only folders that are empty by then', () => {
  const program = mkdtempSync(join(tmpdir(), 'quorvix-program-'))
  onTestFinished(() => rmSync(program, { recursive: true }))
  mkdirSync(join(program, 'resources/app'), { recursive: true })
  for (const file of ['Quorvix.exe', 'resources/app/main.js']) writeFileSync(join(program, file), '')
  const listed = [...createInstallerMacros(program).matchAll(/"(.*)"/g)].map(([, path]) => path)
  expect(listed).toEqual(['Quorvix.exe', 'resources\\app\\main.js', 'resources\\app', 'resources'])

  expect(script).toContain('!insertmacro eachFile removeFile')
  const wholeFolders = [...script.matchAll(/RMDir \/r "(.*)"/g)].map(([, path]) => path)
  expect(new Set(wholeFolders)).toEqual(new Set(['${FORMER_VERSION}']))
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
