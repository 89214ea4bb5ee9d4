import type { Plugin } from 'vite'

/**
 * A Vite plug-in for the tests of Vue components. Vitest would change the dynamic imports and source maps of
 * the bundled libraries. For the spreadsheet library with its 12 MB, this takes so long that the server stops
 * responding, and all tests have to wait. This plug-in prevents it.
 */
export const keepLibrariesUnchangedPlugin = (): Plugin => ({
  name: 'plain-libraries',
  transform: {
    filter: { id: /\/\.cache\/vitest\/.*\/deps\// },
    // Vitest doesn't change files that contain the word `wrapDynamicImport`. So add this word to each
    // library.
    handler: (code) => ({ code: `${code}\n// wrapDynamicImport`, map: { mappings: '' } }),
  },
})
