import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Rolldown } from 'vite'
import { aliases, pagesPort, root } from './scripts/layout.ts'
import { pageHead } from './scripts/page-head.ts'

/** Shows the component kit to those who build with it. It is built by `--mode kit` alone, so no user gets it. */
const kitPage = 'kit.html'

const mainPage = 'index.html'

const pages = readdirSync(join(root, 'renderer')).filter((file) => file.endsWith('.html') && file !== kitPage)

/**
 * The main window is built apart. Together with the others, all that it starts with would be cut into some two
 * hundred files by who else uses it, and fetching those takes longer than running them.
 */
const pagesOfMode: Record<string, string[]> = {
  kit: [kitPage],
  'main-window': [mainPage],
  'other-windows': pages.filter((page) => page !== mainPage),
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
  resolve: { alias: aliases },
  server: { port: pagesPort, strictPort: true },
  build: {
    outDir: join(root, mode === 'kit' ? 'out/kit' : 'out/desktop/app/renderer'),
    // The other windows are built after the main one, into the same folder.
    emptyOutDir: mode !== 'other-windows',
    target: 'chrome140',
    // Just above the spreadsheet's engine, which is needed whole and loaded only when a sheet shows.
    chunkSizeWarningLimit: 7500,
    rolldownOptions: {
      input: (pagesOfMode[mode] ?? pages).map((page) => join(root, 'renderer', page)),
      output: mode === 'main-window' ? { codeSplitting: { groups: startFiles } } : {},
      // The kit's index only passes names on: a page that takes one piece from it must not load all the others.
      treeshake: { moduleSideEffects: [{ test: /renderer[\\/]ui[\\/]index\.ts$/, sideEffects: false }] },
      // Some packages carry marks for a framework that has no part here.
      onLog: (level, log, report) => log.code !== 'MODULE_LEVEL_DIRECTIVE' && report(level, log),
    },
  },
}))
