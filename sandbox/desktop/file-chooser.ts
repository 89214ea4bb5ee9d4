import { readdir, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, resolve, sep } from 'node:path'
import { escapeHtml } from './panel'

/** The box asks for the content of a folder with it. */
export const LIST = 'list'

/** What lies in a folder, or beside a file; the names of folders end in a separator. */
export async function listFolder(path: string): Promise<{ folder: string; names: string[] }> {
  const isFolder = (await stat(path).catch(() => undefined))?.isDirectory()
  const folder = isFolder ? resolve(path) : dirname(path)
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  const names = entries.map((entry) => entry.name + (entry.isDirectory() ? sep : '')).sort()
  return { folder, names: [`..${sep}`, ...names] }
}

/** A bare name is meant for the user's own folder. */
export function startOf(defaultPath: string): string {
  return resolve(homedir(), defaultPath)
}

/** Runs in the box: the text holds the chosen paths, the list helps to find them. */
function browse(start: string, severalAllowed: boolean, separator: string): void {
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
    if (severalAllowed && !isFirst && !chosen.endsWith(separator)) paths.value += `\n${chosen}`
    else paths.value = chosen
    if (chosen.endsWith(separator)) void show(chosen)
  }
  void show(start)
}

declare global {
  interface Window {
    desktopCall(request: typeof LIST, folder: string): ReturnType<typeof listFolder>
  }
}

export function fileChooser(start: string, severalAllowed: boolean): string {
  const args = [start, severalAllowed, sep].map((argument) => JSON.stringify(argument)).join(', ')
  return `
    <textarea rows="3" aria-label="Path">${escapeHtml(start)}</textarea>
    <select size="12"></select>
    <footer>
      <button onclick="desktopCall(document.querySelector('textarea').value)">OK</button>
      <button onclick="desktopCall()">Cancel</button>
    </footer>
    <script>(${browse})(${args.replaceAll('<', '\\u003c')})</script>`
}
