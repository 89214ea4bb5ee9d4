import type { Plugin } from 'vite'

/**
 * Hands the bundled libraries to component tests as they are. Vitest would rewrite their dynamic imports and their
 * source maps, which for the spreadsheet's 12 MB halts the server, and with it the test of every other page.
 */
export const plainLibraries = (): Plugin => ({
  name: 'plain-libraries',
  transform: {
    filter: { id: /\/\.cache\/vitest\/.*\/deps\// },
    // Vitest leaves a module alone in which it finds this word.
    handler: (code) => ({ code: `${code}\n// wrapDynamicImport`, map: { mappings: '' } }),
  },
})
