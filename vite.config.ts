import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Rolldown } from 'vite'
import { pageAliases, pagesPort, root } from './scripts/layout.ts'
import { pageHead } from './scripts/page-head.ts'

/** Shows the component kit to those who build with it. It is built by `--mode kit` alone, so no user gets it. */
const kitPage = 'kit.html'

const pages = readdirSync(join(root, 'renderer')).filter((file) => file.endsWith('.html') && file !== kitPage)

/**
 * The two pages that users wait for are each built apart. Together with the others, all that they start with would be
 * cut into up to two hundred files by who else uses it, and fetching those takes longer than running them.
 */
const startPages = ['index.html', 'boot.html']

const pagesOfMode: Record<string, string[]> = {
  kit: [kitPage],
  index: ['index.html'],
  boot: ['boot.html'],
  'sub-windows': pages.filter((page) => !startPages.includes(page)),
}

/** A few files, which are parsed side by side. Each takes what those before it have left, so none imports a later one. */
const startFiles: Rolldown.CodeSplittingGroup[] = [
  { name: 'start-libraries', tags: ['$initial'], test: /node_modules[\\/](?!@?ant-design)/ },
  { name: 'start-kit', tags: ['$initial'], test: /node_modules/ },
  { name: 'start', tags: ['$initial'] },
]

export default defineConfig(({ mode }) => ({
  root: join(root, 'renderer'),
  cacheDir: join(root, '.cache/vite'),
  plugins: [vue(), tailwindcss(), pageHead()],
  resolve: { alias: pageAliases },
  server: { port: pagesPort, strictPort: true },
  build: {
    outDir: join(root, mode === 'kit' ? 'out/kit' : 'out/desktop/app/renderer'),
    // These are built after the index page, into the same folder.
    emptyOutDir: mode !== 'boot' && mode !== 'sub-windows',
    target: 'chrome140',
    // Just above the spreadsheet's engine, which is needed whole and loaded only when a sheet shows.
    chunkSizeWarningLimit: 7500,
    rolldownOptions: {
      input: (pagesOfMode[mode] ?? pages).map((page) => join(root, 'renderer', page)),
      output: startPages.includes(`${mode}.html`) ? { codeSplitting: { groups: startFiles } } : {},
      // The kit's index only passes names on: a page that takes one piece from it must not load all the others.
      treeshake: { moduleSideEffects: [{ test: /renderer[\\/]ui[\\/]index\.ts$/, sideEffects: false }] },
      // Some packages carry marks for a framework that has no part here.
      onLog: (level, log, report) => log.code !== 'MODULE_LEVEL_DIRECTIVE' && report(level, log),
    },
  },
}))
