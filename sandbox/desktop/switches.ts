import { devNull } from 'node:os'
import { parseArgs } from 'node:util'
import { hasDisplay } from '../host/display'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    /** Where the application and Chromium keep their data. */
    'user-data-dir': { type: 'string' },
    /** Makes the application believe that it was installed. */
    packaged: { type: 'boolean', default: false },
    /** Opens no real windows, although there is a display. */
    headless: { type: 'boolean', default: false },
    /** Lets a second program drive the pages. */
    'remote-debugging-port': { type: 'string' },
  },
})

export const switches = values

/** The application's folder, with its `package.json`. */
export const appFolder = positionals[0] ?? '.'

export const isHeadless = values.headless || !hasDisplay

/** The switches that Electron has of its own, as Chromium understands them. */
const electronSwitches = new Map([['disable-http-cache', `--disk-cache-dir=${devNull}`]])

export const addedSwitches: string[] = []

export function addSwitch(name: string): void {
  const known = electronSwitches.get(name)
  if (!known) throw new Error(`No switch is known as ${name}`)
  addedSwitches.push(known)
}
