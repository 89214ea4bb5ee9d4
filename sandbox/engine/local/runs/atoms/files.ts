/*
 * Implements the flow actions that test for, read, write and list files. Reading, writing and
 * listing first turn their parameter into an absolute path and refuse an empty one. If the path is
 * missing, reading and listing fail with a readable message, while the existence tests treat this
 * as an ordinary outcome.
 */
import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { dirname, resolve } from 'node:path'
import { getErrorCode } from '../../../base/error-code'
import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import type { AtomTable, Step } from '../interpreter/step'

export async function readPathParameter(step: Step, parameterKey: string): Promise<string> {
  const path = await step.text(parameterKey)
  // Without this check, `resolve` would turn an empty path into the working folder of the engine.
  if (!path) throw new Failure(t('路径为空', 'The path is empty'))
  return resolve(path)
}

/**
 * The returned handler always throws, so the code after `catch` can rely on a result. Errors other
 * than ENOENT, such as an abort, pass through unchanged.
 */
const explainMissing = (path: string) => (error: unknown) => {
  throw getErrorCode(error) === 'ENOENT'
    ? new Failure(t(`找不到“${path}”`, `"${path}" was not found`))
    : error
}

const createExistenceTest = (key: string, kind: 'isFile' | 'isDirectory') => async (step: Step) => {
  // Any error of `stat` counts as not found. So does the wrong kind: a folder under `file_path`
  // makes a test for `not_exist` true.
  const found = await stat(await step.text(key)).catch(() => undefined)
  return (found?.[kind]() ?? false) === (step.stored('exist_type') !== 'not_exist')
}

export const fileAtoms: AtomTable = {
  'File.file_exist': { test: createExistenceTest('file_path', 'isFile') },
  'Folder.folder_exist': { test: createExistenceTest('folder_path', 'isDirectory') },
  'File.read_text': {
    async act(step) {
      const file = await readPathParameter(step, 'file_path')
      const text = await readFile(file, { encoding: 'utf8', signal: step.host.signal }).catch(
        explainMissing(file),
      )
      // A byte order mark would otherwise become an invisible first character of the variable.
      step.set('content', text.replace(/^\uFEFF/, ''))
    },
  },
  'File.write_text': {
    async act(step) {
      const file = await readPathParameter(step, 'file_path')
      const content = await step.text('content')
      // `writeFile` creates a missing file but no folders. With `recursive`, an existing folder is
      // no error.
      await mkdir(dirname(file), { recursive: true })
      // Every mode except `replace` appends.
      await writeFile(file, content, { flag: step.stored('write_mode') === 'replace' ? 'w' : 'a' })
    },
  },
  'Folder.list_files': {
    async act(step) {
      const folder = await readPathParameter(step, 'folder_path')
      const entries = await readdir(folder, { withFileTypes: true }).catch(explainMissing(folder))
      // Entries describe links themselves, so a symbolic link to a file is left out. Sorting
      // compares characters, which puts `10.txt` before `9.txt`.
      step.set(
        'files',
        entries
          .filter((entry) => entry.isFile())
          .map(({ name }) => resolve(folder, name))
          .sort(),
      )
    },
  },
}
