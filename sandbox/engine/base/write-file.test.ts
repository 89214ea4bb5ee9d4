import { mkdtempSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { writeFileAtomically } from './write-file'

vi.mock('node:fs', async (importActual) => {
  const actual = await importActual<typeof import('node:fs')>()
  return { ...actual, renameSync: vi.fn(actual.renameSync) }
})

test('if another program locks the file for a moment, writeFileAtomically still writes the file', () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvix-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  vi.mocked(renameSync).mockImplementationOnce(() => {
    throw Object.assign(new Error('busy'), { code: 'EBUSY' })
  })
  writeFileAtomically(join(folder, 'row.json'), '{}')
  expect(readFileSync(join(folder, 'row.json'), 'utf8')).toBe('{}')
})
