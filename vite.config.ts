import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { aliases, pagesPort, root } from './scripts/layout.ts'
import { pageHead } from './scripts/page-head.ts'

const pages = readdirSync(join(root, 'renderer')).filter((file) => file.endsWith('.html'))

export default defineConfig({
  root: join(root, 'renderer'),
  cacheDir: join(root, '.cache/vite'),
  plugins: [vue(), tailwindcss(), pageHead()],
  resolve: { alias: aliases },
  server: { port: pagesPort, strictPort: true },
  build: {
    outDir: join(root, 'out/desktop/app/renderer'),
    emptyOutDir: true,
    target: 'chrome140',
    chunkSizeWarningLimit: 4000,
    rolldownOptions: { input: pages.map((page) => join(root, 'renderer', page)) },
  },
})
