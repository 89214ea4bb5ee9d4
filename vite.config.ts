import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { aliases, pagesPort, root } from './scripts/layout.ts'
import { pageHead } from './scripts/page-head.ts'

/** Shows the component kit to those who build with it. It is built by `--mode kit` alone, so no user gets it. */
const kitPage = 'kit.html'

const pages = readdirSync(join(root, 'renderer')).filter((file) => file.endsWith('.html') && file !== kitPage)

export default defineConfig(({ mode }) => ({
  root: join(root, 'renderer'),
  cacheDir: join(root, '.cache/vite'),
  plugins: [vue(), tailwindcss(), pageHead()],
  resolve: { alias: aliases },
  server: { port: pagesPort, strictPort: true },
  build: {
    outDir: join(root, mode === 'kit' ? 'out/kit' : 'out/desktop/app/renderer'),
    emptyOutDir: true,
    target: 'chrome140',
    chunkSizeWarningLimit: 4000,
    rolldownOptions: {
      input: (mode === 'kit' ? [kitPage] : pages).map((page) => join(root, 'renderer', page)),
      // The kit's index only passes names on: a page that takes one piece from it must not load all the others.
      treeshake: { moduleSideEffects: [{ test: /renderer[\\/]ui[\\/]index\.ts$/, sideEffects: false }] },
      // Some packages carry marks for a framework that has no part here.
      onLog: (level, log, report) => log.code !== 'MODULE_LEVEL_DIRECTIVE' && report(level, log),
    },
  },
}))
