import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Rolldown } from 'vite'
import { pageAliases, pagesPort, root } from './scripts/paths.ts'
import { pageHeadPlugin } from './scripts/page-head.ts'

/**
 * A page on which developers can see all UI components. Only `--mode kit` builds this page, so it isn't part
 * of the client.
 */
const kitPage = 'kit.html'

const pages = readdirSync(join(root, 'renderer')).filter((file) => file.endsWith('.html') && file !== kitPage)

/**
 * The client displays these two pages first, so they have to load quickly. Each is built separately: together
 * with the other pages, Vite would split their code into up to two hundred files.
 */
const startPages = ['index.html', 'boot.html']

const pagesOfMode: Record<string, string[]> = {
  kit: [kitPage],
  index: ['index.html'],
  boot: ['boot.html'],
  'sub-windows': pages.filter((page) => !startPages.includes(page)),
}

/**
 * Splits the code of a page into three files, which the browser can load at the same time. Each module is put
 * into the file of the first group that it matches.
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
    // The modes `boot` and `sub-windows` are built after `index`, into the same folder. So they must not
    // delete the files that are already in this folder.
    emptyOutDir: mode !== 'boot' && mode !== 'sub-windows',
    target: 'chrome140',
    // Vite warns about files that are larger than this. The spreadsheet library is almost this large, but is
    // only loaded when a spreadsheet is displayed.
    chunkSizeWarningLimit: 7500,
    rolldownOptions: {
      input: (pagesOfMode[mode] ?? pages).map((page) => join(root, 'renderer', page)),
      output: startPages.includes(`${mode}.html`) ? { codeSplitting: { groups: startFiles } } : {},
      // `ui/index.ts` only re-exports the UI components. Without this setting, a page that uses one UI
      // component would load all of them.
      treeshake: { moduleSideEffects: [{ test: /renderer[\\/]ui[\\/]index\.ts$/, sideEffects: false }] },
      // Don't show warnings about directives such as "use client". Some packages contain them for frameworks
      // that this project doesn't use.
      onLog: (level, log, report) => log.code !== 'MODULE_LEVEL_DIRECTIVE' && report(level, log),
    },
  },
}))
