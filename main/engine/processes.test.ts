import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { checkPythonRpaProcess } from './processes'

vi.mock('electron', () => ({ app: { isPackaged: false, getAppPath: () => '' } }))

test('checkPythonRpaProcess returns false if the command ps hangs', { timeout: 40_000 }, async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvix-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  writeFileSync(join(folder, 'ps'), '#!/bin/sh\nexec sleep 60\n', { mode: 0o755 })
  vi.stubEnv('PATH', folder + delimiter + process.env.PATH)
  expect(await checkPythonRpaProcess()).toBe(false)
})
