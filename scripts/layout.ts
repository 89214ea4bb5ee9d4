import { join } from 'node:path'

export const root = join(import.meta.dirname, '..')

/** The application's folder as the shell sees it. */
export const appFolder = join(root, 'out/desktop/app')

/** Everything that a development run stores: no build may remove it. */
export const workFolder = join(appFolder, 'data')

export const sandboxFolder = join(root, 'out/sandbox')

/** Where the shell looks for the pages in a development run. */
export const pagesPort = 1420

export const aliases = {
  '@common': join(root, 'common'),
  '@': join(root, 'renderer'),
}

/** The library that reads old Word files is made for Node, which has streams. */
export const pageAliases = { ...aliases, stream: 'readable-stream' }
