import { join } from 'node:path'

export const root = join(import.meta.dirname, '..')

/** The folder with the built client, as the shell sees it when it runs. */
export const appFolder = join(root, 'out/desktop/app')

/** Contains all data that a development run stores. A build must not delete this folder. */
export const workFolder = join(appFolder, 'data')

export const sandboxFolder = join(root, 'out/sandbox')

/** In a development run, the shell loads the pages from this port. */
export const pagesPort = 1420

export const aliases = {
  '@common': join(root, 'common'),
  '@': join(root, 'renderer'),
}

/**
 * The import aliases for the client's pages. The library that reads old Word files was written for Node.js,
 * and needs a replacement for its module "stream".
 */
export const pageAliases = { ...aliases, stream: 'readable-stream' }
