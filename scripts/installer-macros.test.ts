/*
 * Tests the generated installer macros on a small temporary program folder, then checks that the
 * installer script uses them and fits electron-builder's templates. Both tests search the script's
 * text, which is read once when the module loads.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { createInstallerMacros } from './installer-macros.ts'

const script = readFileSync('build/installer.nsh', 'utf8')

test('the installer script deletes the installed files one by one, not the whole program folder', () => {
  const program = mkdtempSync(join(tmpdir(), 'quorvix-program-'))
  onTestFinished(() => rmSync(program, { recursive: true }))
  mkdirSync(join(program, 'resources/app'), { recursive: true })
  for (const file of ['Quorvix.exe', 'resources/app/main.js']) writeFileSync(join(program, file), '')
  const pathsInMacros = [...createInstallerMacros(program).matchAll(/"(.*)"/g)].map(([, path]) => path)
  // The order matters: files come first, sorted, then folders in reverse order, so `resources\app`
  // comes before `resources`, which is empty only after that. The paths have backslashes on every
  // platform.
  expect(pathsInMacros).toEqual(['Quorvix.exe', 'resources\\app\\main.js', 'resources\\app', 'resources'])

  expect(script).toContain('!insertmacro eachFile removeFile')
  const foldersDeletedWithContent = [...script.matchAll(/RMDir \/r "(.*)"/g)].map(([, path]) => path)
  // The single quotes keep `${FORMER_VERSION}` as literal NSIS text. The sets ignore repetitions,
  // but the comparison fails if nothing matches.
  expect(new Set(foldersDeletedWithContent)).toEqual(new Set(['${FORMER_VERSION}']))
})

test('electron-builder inserts every custom macro that the installer script defines', () => {
  const templates = 'node_modules/app-builder-lib/templates/nsis'
  const templateTexts = readdirSync(templates)
    .filter((name) => /\.ns[hi]$/.test(name))
    .map((name) => readFileSync(`${templates}/${name}`, 'utf8'))
    .join('\n')
  const customMacros = [...script.matchAll(/!macro (custom\w+)/g)].map(([, name]) => name)
  expect(customMacros).toEqual(['customPageAfterChangeDir', 'customRemoveFiles'])
  for (const name of customMacros) expect(templateTexts).toContain(`!insertmacro ${name}`)
})
