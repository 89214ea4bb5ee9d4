import { readFile, rename, rm, writeFile } from 'node:fs/promises'
import { extname, join, resolve } from 'node:path'
import { dialog, shell, type BrowserWindow } from 'electron'
import type { OpenDialogRequest } from '@common/channels'
import { t } from '../base/language'
import { log } from '../base/log'
import { runAndLogError } from '../base/run-and-log-error'
import { isFileLockedError, retryWhileFileLocked } from '../base/retry-while-file-locked'

/**
 * A virus scanner locks a new file only briefly, so saving the file is tried again. If the file is locked for
 * longer than this, another program has probably opened it.
 */
const LOCK_TIMEOUT_MS = 2000

export async function openInDefaultProgram(path: string): Promise<true> {
  const errorText = await shell.openPath(resolve(path))
  if (errorText) throw new Error(errorText)
  return true
}

export function readFileContent(
  path: string,
  encoding: string | null = 'utf-8',
): Promise<string | Uint8Array<ArrayBuffer>> {
  return runAndLogError(`Failed to read file: ${path}`, async () => {
    if (encoding === null) return new Uint8Array(await readFile(path))
    if (!Buffer.isEncoding(encoding)) throw new Error(`Unknown encoding: ${encoding}`)
    return readFile(path, encoding)
  })
}

/**
 * The window to which a file dialog belongs. Without such a window, the dialog could appear behind a window
 * that is always on top.
 */
type ParentWindow = BrowserWindow | null

function describeFailure(failure: unknown): string {
  if (isFileLockedError(failure)) {
    return t(
      '该文件可能正在其他程序中打开。请先关闭它，或换一个文件名。',
      'It may be open in another program. Close it there, or choose another name.',
    )
  }
  const isFull = failure instanceof Error && 'code' in failure && failure.code === 'ENOSPC'
  return isFull ? t('磁盘空间不足。', 'The disk is full.') : String(failure)
}

async function reportSaveFailure(window: BrowserWindow, path: string, failure: unknown): Promise<void> {
  await dialog.showMessageBox(window, {
    type: 'error',
    title: t('保存文件', 'Save file'),
    message: t('文件未能保存', 'The file could not be saved'),
    detail: `${path}\n${describeFailure(failure)}`,
    buttons: [t('确定', 'OK')],
    noLink: true,
  })
}

/**
 * Writes the new content to a temporary file first, and then replaces the old file. So if an error occurs,
 * the old file is unchanged.
 */
async function replaceFile(path: string, data: string | Uint8Array): Promise<void> {
  // Use the extension `.part`, as browsers do for unfinished downloads.
  const unfinished = `${path}.${process.pid}.part`
  try {
    await writeFile(unfinished, data)
    await retryWhileFileLocked(() => rename(unfinished, path), LOCK_TIMEOUT_MS)
  } catch (error) {
    await rm(unfinished, { force: true }).catch(() => {})
    throw error
  }
}

/**
 * Asks the user where to save a file, and saves the file there. Returns whether the file was saved. Errors
 * are shown to the user.
 */
export async function saveFile(
  window: ParentWindow,
  fileName: string,
  data: string | Uint8Array,
): Promise<boolean> {
  if (!window) return false
  let path = fileName
  try {
    const title = t('保存文件', 'Save file')
    // With this filter, Windows adds the extension to a file name that the user has typed without one.
    const extension = extname(fileName).slice(1)
    const filters = extension ? [{ name: `*.${extension}`, extensions: [extension] }] : undefined
    const options = { title, defaultPath: fileName, filters }
    const { canceled, filePath } = await dialog.showSaveDialog(window, options)
    if (canceled || !filePath) return false
    path = filePath
    await replaceFile(path, data)
    return true
  } catch (error) {
    log.error(`Failed to save file: ${fileName}`, error)
    await reportSaveFailure(window, path, error)
    return false
  }
}

export function joinPath(...parts: string[]): Promise<string> {
  return runAndLogError(`Failed to join paths: ${parts}`, () => join(...parts))
}

export async function letUserChooseFiles(
  window: ParentWindow,
  request: OpenDialogRequest,
): Promise<string[]> {
  if (!window) return []
  return runAndLogError(
    'Error showing open dialog:',
    async () => (await dialog.showOpenDialog(window, request)).filePaths,
  )
}
