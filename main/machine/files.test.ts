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
const createFileError = (code: string) => Object.assign(new Error(code), { code })
let folder: string

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'quorvix-'))
  const filePath = join(folder, 'March.xlsx')
  writeFileSync(filePath, 'old')
  vi.mocked(dialog.showSaveDialog).mockResolvedValue({ canceled: false, filePath })
})

const readFilesInFolder = () =>
  readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')])

test('if the user selects an existing file, saveFile replaces the content of this file', async () => {
  expect(await saveFile(window, 'data.xlsx', 'new')).toBe(true)
  expect(readFilesInFolder()).toEqual([['March.xlsx', 'new']])
  const filters = [expect.objectContaining({ extensions: ['xlsx'] })]
  expect(dialog.showSaveDialog).toHaveBeenCalledWith(window, expect.objectContaining({ filters }))
})

test.each([
  [
    'the disk is full',
    '磁盘空间不足',
    () => vi.mocked(writeFile).mockRejectedValueOnce(createFileError('ENOSPC')),
  ],
  [
    'another program uses the file',
    '其他程序',
    () => vi.mocked(rename).mockRejectedValue(createFileError('EBUSY')),
  ],
])(
  'if saving fails because %s, the old file stays unchanged and a dialog shows the reason',
  async (_title, reason, simulateFailure) => {
    simulateFailure()
    expect(await saveFile(window, 'data.xlsx', 'new')).toBe(false)
    expect(readFilesInFolder()).toEqual([['March.xlsx', 'old']])
    const detail = expect.stringContaining(reason)
    expect(dialog.showMessageBox).toHaveBeenLastCalledWith(window, expect.objectContaining({ detail }))
  },
)
