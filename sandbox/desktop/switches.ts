import { devNull } from 'node:os'
import { parseArgs } from 'node:util'
import { hasDisplay } from '../host/display'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    /** Folder in which the application and Chromium store their data. */
    'user-data-dir': { type: 'string' },
    /** Makes the application behave as if it were installed. */
    packaged: { type: 'boolean', default: false },
    /** Opens no visible windows, even if the computer has a screen. */
    headless: { type: 'boolean', default: false },
    /** Port on which another program, such as a test, can control the pages. */
    'remote-debugging-port': { type: 'string' },
  },
})

export const commandLineSwitches = values

/** Folder of the application, which contains `package.json`. */
export const appFolder = positionals[0] ?? '.'

export const isHeadless = values.headless || !hasDisplay

/** Maps switches that only Electron knows to equivalent switches of Chromium. */
const electronSwitches = new Map([['disable-http-cache', `--disk-cache-dir=${devNull}`]])

export const addedSwitches: string[] = []

export function addChromiumSwitch(name: string): void {
  const known = electronSwitches.get(name)
  if (!known) throw new Error(`No switch is known as ${name}`)
  addedSwitches.push(known)
}
