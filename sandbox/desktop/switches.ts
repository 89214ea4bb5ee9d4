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
