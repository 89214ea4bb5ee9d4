import { join } from 'node:path'

export const root = join(import.meta.dirname, '..')

/** The folder with the built client, from which Electron starts it. */
export const appFolder = join(root, 'out/desktop/app')

/** Contains all data that the client stores during development. A build must not delete this folder. */
export const workFolder = join(appFolder, 'data')

export const sandboxFolder = join(root, 'out/sandbox')

/** In development, Electron's main process loads the pages from this port. */
export const pagesPort = 1420

export const aliases = {
  '@common': join(root, 'common'),
  '@': join(root, 'renderer'),
}

/**
 * The import aliases for the client's pages. The library that reads old Word files needs the module `stream`
 * of Node, which doesn't exist in a browser, so it gets a replacement.
 */
export const pageAliases = { ...aliases, stream: 'readable-stream' }
