import { chmodSync, existsSync, mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { unpackChangedEngineArchives } from './packages'
import { startEngineOnFirstPageLoad } from './start'

const { folder, exit, showMessageBox } = await vi.hoisted(async () => {
  const { mkdtempSync } = await import('node:fs')
  const { tmpdir } = await import('node:os')
  return { folder: mkdtempSync(`${tmpdir()}/quorvix-`), exit: vi.fn(), showMessageBox: vi.fn() }
})
vi.mock('electron', () => ({
  app: {
    isPackaged: true,
    getAppPath: () => `${folder}/resources/app`,
    getPath: () => `${folder}/work`,
    exit,
  },
  dialog: { showMessageBox },
  BrowserWindow: { getAllWindows: () => [] },
}))

vi.mock('node:fs/promises', async (importActual) => {
  const actual = await importActual<typeof import('node:fs/promises')>()
  return { ...actual, rename: vi.fn(actual.rename), rm: vi.fn(actual.rm) }
})

const resources = join(folder, 'resources')
const work = join(folder, 'work')
const python = join(work, 'python_core/python.exe')

/**
 * Replaces the 7-Zip tool in these tests. The archives of these tests are shell scripts that create files in
 * the target folder.
 */
const extractor = `#!/bin/sh
[ "$1" = x ] || exit 2
out="\${3#-o}"
mkdir -p "$out" && cd "$out" && printf ' 50%%' && sh "$2"
`

function put(path: string, text: string): void {
  writeFileSync(path, text)
  chmodSync(path, 0o755)
}

beforeEach(() => {
  vi.stubGlobal('process', Object.create(process, { platform: { value: 'win32' } }))
  rmSync(resources, { recursive: true, force: true })
  rmSync(work, { recursive: true, force: true })
  mkdirSync(resources)
  put(join(resources, '7zr.exe'), extractor)
  put(join(resources, 'python_core.7z'), 'echo new > python.exe')
  put(join(resources, 'python_core.7z.sha256.txt'), 'AB12\r\n')
  vi.clearAllMocks()
  exit.mockImplementation(() => {
    throw new Error('The client has ended')
  })
})

function installEngine(storedHash: string): void {
  mkdirSync(join(work, 'python_core'), { recursive: true })
  put(python, 'old')
  put(join(work, 'python_core.7z.sha256.txt'), storedHash)
}

test("at the first start, the client unpacks the engine's archive and stores the hash of this archive", async () => {
  chmodSync(join(resources, 'python_core.7z.sha256.txt'), 0o444)
  await unpackChangedEngineArchives()
  expect(readFileSync(python, 'utf8')).toBe('new\n')
  expect(readFileSync(join(work, 'python_core.7z.sha256.txt'), 'utf8')).toBe('AB12\r\n')
  expect(
    statSync(join(work, 'python_core.7z.sha256.txt')).mode & 0o200,
    'the stored hash file is writable',
  ).toBe(0o200)
  expect(existsSync(join(work, 'python_core.temp'))).toBe(false)
})

test('if a virus scanner briefly locks the unpacked engine, installing the engine still succeeds', async () => {
  const lockError = Object.assign(new Error('operation not permitted'), { code: 'EPERM' })
  vi.mocked(rename).mockRejectedValueOnce(lockError).mockRejectedValueOnce(lockError)
  await unpackChangedEngineArchives()
  expect(readFileSync(python, 'utf8')).toBe('new\n')
})

test.each([
  ['equal hashes', 'AB12', 'old'],
  ['different hashes', 'ab12', 'new\n'],
  ['no stored hash', '', 'new\n'],
])(
  'at each start, the installed engine is kept only if the hash of its archive is unchanged: %s',
  async (_title, storedHash, expected) => {
    installEngine(storedHash)
    await unpackChangedEngineArchives()
    expect(readFileSync(python, 'utf8')).toBe(expected)
  },
)

test('if replacing the engine has failed halfway, the next start unpacks the engine again', async () => {
  installEngine('ab12')
  const lockError = Object.assign(new Error('resource busy or locked'), { code: 'EBUSY' })
  vi.mocked(rm).mockImplementation(async (path) => {
    rmSync(path, { recursive: true, force: true })
    if (path === join(work, 'python_core')) {
      mkdirSync(path)
      throw lockError
    }
  })
  await expect(unpackChangedEngineArchives()).rejects.toThrow('The client has ended')
  vi.mocked(rm).mockRestore()

  put(join(resources, 'python_core.7z.sha256.txt'), 'ab12')
  await unpackChangedEngineArchives()
  expect(readFileSync(python, 'utf8')).toBe('new\n')
})

test("if the engine can't start because a file is missing, the next start unpacks the engine again", async () => {
  installEngine('AB12')
  rmSync(python)
  exit.mockReturnValue(undefined)
  startEngineOnFirstPageLoad()
  await vi.waitFor(() => expect(exit).toHaveBeenCalledWith(1), 20_000)
  const detail = expect.stringContaining('引擎将重新解压')
  expect(showMessageBox).toHaveBeenCalledWith(expect.objectContaining({ detail }))

  await unpackChangedEngineArchives()
  expect(readFileSync(python, 'utf8')).toBe('new\n')
})

test.each([
  ['is damaged', 'echo half > python.exe; echo "Data error" >&2; exit 2'],
  ['contains no Python interpreter', 'echo text > readme.txt'],
])("if the engine's archive %s, the client shows an error message and quits", async (_title, archive) => {
  put(join(resources, 'python_core.7z'), archive)
  await expect(unpackChangedEngineArchives()).rejects.toThrow('The client has ended')
  expect(showMessageBox).toHaveBeenCalledWith(expect.objectContaining({ message: '程序引擎解压失败' }))
  expect(exit).toHaveBeenCalledWith(1)

  put(join(resources, 'python_core.7z'), 'echo new > python.exe')
  await unpackChangedEngineArchives()
  expect(readFileSync(python, 'utf8')).toBe('new\n')
})
