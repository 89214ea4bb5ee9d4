import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const programNames = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'chrome.exe',
  'msedge.exe',
]
const macPaths = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
]
/** Paths of browsers, relative to the folders in which Windows installs programs. */
const windowsPrograms = ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe']

const combinePaths = (folders, files) =>
  folders.filter(Boolean).flatMap((folder) => files.map((file) => join(folder, file)))

/**
 * Returns the full path of an installed Chromium, Chrome or Edge, or undefined if none is found. The
 * environment variable CHROMIUM_PATH can name another browser.
 * @returns {string | undefined}
 */
export function findChromium() {
  const { env } = process
  const onPath = combinePaths((env.PATH ?? '').split(delimiter), programNames)
  // On Windows, a browser that is only installed for the current user is in LOCALAPPDATA.
  const windowsFolders = [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA]
  const onWindows = combinePaths(windowsFolders, windowsPrograms)
  return [env.CHROMIUM_PATH, ...onPath, ...macPaths, ...onWindows].find((path) => path && existsSync(path))
}
