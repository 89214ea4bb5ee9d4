import type { Plugin } from 'vite'

/**
 * A Vite plug-in for component tests. It prevents Vitest from changing the dynamic imports and source maps of
 * the bundled libraries. For the spreadsheet library with its 12 MB, this takes so long that the server stops
 * responding, and all tests have to wait.
 */
export const unchangedLibrariesPlugin = (): Plugin => ({
  name: 'plain-libraries',
  transform: {
    filter: { id: /\/\.cache\/vitest\/.*\/deps\// },
    // Vitest doesn't change modules that contain this word.
    handler: (code) => ({ code: `${code}\n// wrapDynamicImport`, map: { mappings: '' } }),
  },
})
