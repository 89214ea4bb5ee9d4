import { readFile, rename, rm, writeFile } from 'node:fs/promises'
import { extname, join, resolve } from 'node:path'
import { dialog, shell, type BrowserWindow } from 'electron'
import type { OpenDialogRequest } from '@common/channels'
import { t } from '../base/language'
import { log } from '../base/log'
import { logged } from '../base/logged'
import { isHeld, patiently } from '../base/patiently'

/** A virus scanner looks into a new file for a moment; another program keeps its own for as long as it likes. */
const SCAN_LIMIT_MS = 2000

export async function openPath(path: string): Promise<true> {
  const complaint = await shell.openPath(resolve(path))
  if (complaint) throw new Error(complaint)
  return true
}

export function readContent(
  path: string,
  encoding: string | null = 'utf-8',
): Promise<string | Uint8Array<ArrayBuffer>> {
  return logged(`Failed to read file: ${path}`, async () => {
    if (encoding === null) return new Uint8Array(await readFile(path))
    if (!Buffer.isEncoding(encoding)) throw new Error(`Unknown encoding: ${encoding}`)
    return readFile(path, encoding)
  })
}

/** A dialog belongs to the window that asks: it would open behind one that is always on top. */
type Asking = BrowserWindow | null

function reasonOf(failure: unknown): string {
  if (isHeld(failure)) {
    return t(
      '该文件可能正在其他程序中打开。请先关闭它，或换一个文件名。',
      'It may be open in another program. Close it there, or choose another name.',
    )
  }
  const isFull = failure instanceof Error && 'code' in failure && failure.code === 'ENOSPC'
  return isFull ? t('磁盘空间不足。', 'The disk is full.') : String(failure)
}

async function tellUnsaved(window: BrowserWindow, path: string, failure: unknown): Promise<void> {
  await dialog.showMessageBox(window, {
    type: 'error',
    title: t('保存文件', 'Save file'),
    message: t('文件未能保存', 'The file could not be saved'),
    detail: `${path}\n${reasonOf(failure)}`,
    buttons: [t('确定', 'OK')],
    noLink: true,
  })
}

/** An older file of that name stays until the new one is whole. */
async function replaceFile(path: string, data: string | Uint8Array): Promise<void> {
  // Browsers name their unfinished downloads so, too.
  const unfinished = `${path}.${process.pid}.part`
  try {
    await writeFile(unfinished, data)
    await patiently(() => rename(unfinished, path), SCAN_LIMIT_MS)
  } catch (error) {
    await rm(unfinished, { force: true }).catch(() => {})
    throw error
  }
}

/** Answers whether the file was written. Why it wasn't is told here, unless the user has cancelled. */
export async function saveFile(
  window: Asking,
  fileName: string,
  data: string | Uint8Array,
): Promise<boolean> {
  if (!window) return false
  let path = fileName
  try {
    const title = t('保存文件', 'Save file')
    // Windows adds the ending to a name that was typed without one.
    const ending = extname(fileName).slice(1)
    const filters = ending ? [{ name: `*.${ending}`, extensions: [ending] }] : undefined
    const asked = { title, defaultPath: fileName, filters }
    const { canceled, filePath } = await dialog.showSaveDialog(window, asked)
    if (canceled || !filePath) return false
    path = filePath
    await replaceFile(path, data)
    return true
  } catch (error) {
    log.error(`Failed to save file: ${fileName}`, error)
    await tellUnsaved(window, path, error)
    return false
  }
}

export function joinPath(...parts: string[]): Promise<string> {
  return logged(`Failed to join paths: ${parts}`, () => join(...parts))
}

export async function chooseFiles(window: Asking, request: OpenDialogRequest): Promise<string[]> {
  if (!window) return []
  return logged(
    'Error showing open dialog:',
    async () => (await dialog.showOpenDialog(window, request)).filePaths,
  )
}
