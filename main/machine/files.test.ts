import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { rename, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { BrowserWindow, dialog } from 'electron'
import { beforeEach, expect, test, vi } from 'vitest'
import { saveFile } from './files'

vi.mock('electron', () => ({
  BrowserWindow: class {},
  dialog: { showSaveDialog: vi.fn(), showMessageBox: vi.fn() },
}))
vi.mock('node:fs/promises', async (importActual) => {
  const actual = await importActual<typeof import('node:fs/promises')>()
  return { ...actual, rename: vi.fn(actual.rename), writeFile: vi.fn(actual.writeFile) }
})

const window = new BrowserWindow()
const failing = (code: string) => Object.assign(new Error(code), { code })
let folder: string

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'quorvix-'))
  const filePath = join(folder, 'March.xlsx')
  writeFileSync(filePath, 'old')
  vi.mocked(dialog.showSaveDialog).mockResolvedValue({ canceled: false, filePath })
})

const stored = () => readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')])

test('a file is saved over an older one, and under the ending of the proposed name', async () => {
  expect(await saveFile(window, 'data.xlsx', 'new')).toBe(true)
  expect(stored()).toEqual([['March.xlsx', 'new']])
  const filters = [expect.objectContaining({ extensions: ['xlsx'] })]
  expect(dialog.showSaveDialog).toHaveBeenCalledWith(window, expect.objectContaining({ filters }))
})

test.each([
  ['a full disk', '磁盘空间不足', () => vi.mocked(writeFile).mockRejectedValueOnce(failing('ENOSPC'))],
  ['another program', '其他程序', () => vi.mocked(rename).mockRejectedValue(failing('EBUSY'))],
])('%s leaves the older file as it was, and is named', async (_what, reason, fail) => {
  fail()
  expect(await saveFile(window, 'data.xlsx', 'new')).toBe(false)
  expect(stored()).toEqual([['March.xlsx', 'old']])
  const detail = expect.stringContaining(reason)
  expect(dialog.showMessageBox).toHaveBeenLastCalledWith(window, expect.objectContaining({ detail }))
})
