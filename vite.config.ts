import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Rolldown } from 'vite'
import { pageAliases, pagesPort, root } from './scripts/paths.ts'
import { pageHeadPlugin } from './scripts/page-head.ts'

/**
 * A page that shows developers all UI components. Only `--mode kit` builds this page,
 * so it isn't part of the client.
 */
const kitPage = 'kit.html'

const pages = readdirSync(join(root, 'renderer')).filter((file) => file.endsWith('.html') && file !== kitPage)

/**
 * The client starts with these two pages, so each is built separately. In a build with the other pages, Vite
 * would split their code into up to two hundred files, and loading so many files would slow down the start.
 */
const startPages = ['index.html', 'boot.html']

const pagesOfMode: Record<string, string[]> = {
  kit: [kitPage],
  index: ['index.html'],
  boot: ['boot.html'],
  'sub-windows': pages.filter((page) => !startPages.includes(page)),
}

/**
 * Splits the code of a start page into a few files, which the browser can parse in parallel. Each group
 * contains the modules that the groups above it haven't taken, so no file imports a later one.
 */
const startFiles: Rolldown.CodeSplittingGroup[] = [
  { name: 'start-libraries', tags: ['$initial'], test: /node_modules[\\/](?!@?ant-design)/ },
  { name: 'start-kit', tags: ['$initial'], test: /node_modules/ },
  { name: 'start', tags: ['$initial'] },
]

export default defineConfig(({ mode }) => ({
  root: join(root, 'renderer'),
  cacheDir: join(root, '.cache/vite'),
  plugins: [vue(), tailwindcss(), pageHeadPlugin()],
  resolve: { alias: pageAliases },
  server: { port: pagesPort, strictPort: true },
  build: {
    outDir: join(root, mode === 'kit' ? 'out/kit' : 'out/desktop/app/renderer'),
    // These two modes are built after `index`, into the same folder, so they must not empty it.
    emptyOutDir: mode !== 'boot' && mode !== 'sub-windows',
    target: 'chrome140',
    // The spreadsheet library is almost this large. It can't be split, but is only
    // loaded when a spreadsheet is shown.
    chunkSizeWarningLimit: 7500,
    rolldownOptions: {
      input: (pagesOfMode[mode] ?? pages).map((page) => join(root, 'renderer', page)),
      output: startPages.includes(`${mode}.html`) ? { codeSplitting: { groups: startFiles } } : {},
      // `ui/index.ts` only re-exports the UI components. Without this setting, a page that
      // uses one component would load all.
      treeshake: { moduleSideEffects: [{ test: /renderer[\\/]ui[\\/]index\.ts$/, sideEffects: false }] },
      // Don't show warnings about directives such as "use client". Some packages
      // contain them for other frameworks.
      onLog: (level, log, report) => log.code !== 'MODULE_LEVEL_DIRECTIVE' && report(level, log),
    },
  },
}))
