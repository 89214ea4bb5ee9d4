import { readdir, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, resolve, sep } from 'node:path'
import { escapeHtml } from './panel'

/**
 * The page of the file dialog passes this word to `desktopCall` when it needs the names of the files in a
 * folder.
 */
export const LIST_FOLDER = 'list'

/**
 * Returns the names of the files and folders in a folder. Names of folders end with a separator, such as `/`.
 * If `path` is a file, lists the folder that contains this file.
 */
export async function listFolder(path: string): Promise<{ folder: string; names: string[] }> {
  const isFolder = (await stat(path).catch(() => undefined))?.isDirectory()
  const folder = isFolder ? resolve(path) : dirname(path)
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  const names = entries.map((entry) => entry.name + (entry.isDirectory() ? sep : '')).sort()
  return { folder, names: [`..${sep}`, ...names] }
}

/** Returns the path that the file dialog displays first. A relative path starts in the user's home folder. */
export function resolveStartPath(defaultPath: string): string {
  return resolve(homedir(), defaultPath)
}

/**
 * Lets the user select files. Runs in the page of the file dialog, which has a text field for the selected
 * paths and a list of the files in the current folder.
 */
function handleSelection(startPath: string, allowsSeveral: boolean, separator: string): void {
  const paths = document.querySelector('textarea')
  const list = document.querySelector('select')
  if (!paths || !list) return
  const show = async (path: string) => {
    const { folder, names } = await window.desktopCall('list', path)
    list.replaceChildren(...names.map((name) => new Option(name, folder + separator + name)))
  }
  list.onchange = () => {
    const chosen = list.value
    const isFirst = paths.value === paths.defaultValue
    if (allowsSeveral && !isFirst && !chosen.endsWith(separator)) paths.value += `\n${chosen}`
    else paths.value = chosen
    if (chosen.endsWith(separator)) void show(chosen)
  }
  void show(startPath)
}

declare global {
  interface Window {
    desktopCall(request: typeof LIST_FOLDER, folder: string): ReturnType<typeof listFolder>
  }
}

export function buildFileChooserHtml(startPath: string, allowsSeveral: boolean): string {
  const args = [startPath, allowsSeveral, sep].map((argument) => JSON.stringify(argument)).join(', ')
  return `
    <textarea rows="3" aria-label="Path">${escapeHtml(startPath)}</textarea>
    <select size="12"></select>
    <footer>
      <button onclick="desktopCall(document.querySelector('textarea').value)">OK</button>
      <button onclick="desktopCall()">Cancel</button>
    </footer>
    <script>(${handleSelection})(${args.replaceAll('<', '\\u003c')})</script>`
}
