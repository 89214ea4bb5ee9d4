import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const names = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'chrome.exe',
  'msedge.exe',
]
const usualPlaces = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
]
/** In the folders that Windows has for programs. */
const windowsPrograms = ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe']

const inEach = (folders, files) =>
  folders.filter(Boolean).flatMap((folder) => files.map((file) => join(folder, file)))

/**
 * Full path of the installed Chromium, or undefined. CHROMIUM_PATH names one that stands elsewhere.
 * @returns {string | undefined}
 */
export function findChromium() {
  const { env } = process
  const onPath = inEach((env.PATH ?? '').split(delimiter), names)
  // Some install a browser for themselves alone.
  const windowsFolders = [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA]
  const onWindows = inEach(windowsFolders, windowsPrograms)
  return [env.CHROMIUM_PATH, ...onPath, ...usualPlaces, ...onWindows].find((path) => path && existsSync(path))
}
