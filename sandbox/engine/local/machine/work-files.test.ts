/*
 * Checks which files the engine reads and writes for the client, and with which status it refuses
 * the others. The tests share one work folder, and some of them prepare files, folders and links
 * directly on the disk.
 */
import { existsSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()

/**
 * Uses `fetch` directly, because the tests need the status and the unchanged text of the response.
 */
function read(path: string): Promise<Response> {
  return fetch(engine.url('/scheduler/file/read', { path }), { method: 'POST' })
}

test('a file in the work folder can be read by its relative path and by its absolute path', async () => {
  const content = '{"commonSetting":{"语言":"中文"}}'
  await engine.post('/scheduler/file/write', {
    path: './.setting.json',
    mode: 'w',
    content: 'old and much longer than the new',
  })
  // The second content is shorter, so the test would notice if the end of the old content
  // remained.
  await engine.post('/scheduler/file/write', { path: './.setting.json', mode: 'w', content })
  expect(await (await read('./.setting.json')).text()).toBe(content)
  expect(await (await read(join(engine.workFolder, '.setting.json'))).text()).toBe(content)
})

test('a request to read a missing file returns the status 404', async () => {
  expect((await read('./missing.json')).status).toBe(404)
  expect((await read('./missing/file.json')).status).toBe(404)
  expect((await read('.')).status).toBe(404)
})

test('a request to read or write a file outside the work folder returns the status 403', async () => {
  // This path begins with the path of the work folder, so a mere comparison of the beginnings
  // would wrongly accept it.
  const outside = `${engine.workFolder}-beside`
  mkdirSync(outside)
  writeFileSync(join(outside, 'secret'), 'secret')
  symlinkSync(outside, join(engine.workFolder, 'link'))
  // The target of this link doesn't exist, unlike that of the link above.
  symlinkSync(join(outside, 'new'), join(engine.workFolder, 'dangling'))

  // The first path goes up from the work folder and down again. If the temporary folder is `/tmp`
  // and `outside` is `/tmp/a-beside`, it is `../a-beside/secret`.
  const paths = [`../${outside.slice(tmpdir().length + 1)}/secret`, join(outside, 'secret'), './link/secret']
  // The key of the vault is refused although it lies inside the work folder.
  for (const path of [...paths, './sandbox-engine/vault.key']) {
    expect((await read(path)).status, path).toBe(403)
    await expect(
      engine.post('/scheduler/file/write', { path, mode: 'w', content: 'x' }),
      path,
    ).rejects.toThrow('403')
  }
  // This write succeeds, but must not follow the link: the checks below show that no file appears
  // at its target.
  await engine.post('/scheduler/file/write', { path: './dangling', mode: 'w', content: 'x' })
  expect((await read(join(outside, 'new'))).status).toBe(403)
  expect(() => readFileSync(join(outside, 'new'))).toThrow('ENOENT')
  expect(readFileSync(join(outside, 'secret'), 'utf8')).toBe('secret')
})

test.each([
  ['the path of the work folder itself', '.'],
  ['a path with the character NUL', 'a\0b'],
  ['a file name that is too long', 'x'.repeat(254)],
  ['a path that uses a file as a folder', 'plain/file'],
])('if a path is invalid, the engine writes no file and returns an error status: %s', async (_, path) => {
  // An ordinary file, so that `plain/file` needs a folder where there is none.
  writeFileSync(join(engine.workFolder, 'plain'), '')
  await expect(engine.post('/scheduler/file/write', { path, mode: 'w', content: 'x' })).rejects.toThrow(
    /HTTP 40[04]/,
  )
  expect([400, 404]).toContain((await read(path)).status)
  // For the path `.`, a file with this name would lie beside the work folder, not in it.
  expect(existsSync(`${engine.workFolder}.new`)).toBe(false)
})
