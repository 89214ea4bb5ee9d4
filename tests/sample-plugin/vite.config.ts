import { federation } from '@module-federation/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'

const name = 'sampleplugin'
const fromThePage = { singleton: true, import: false } as const

export default defineConfig({
  root: import.meta.dirname,
  base: `rpa://extensions/${name}/`,
  plugins: [
    vue(),
    federation({
      name,
      manifest: true,
      dts: false,
      exposes: { './index': './index.ts' },
      shared: { vue: fromThePage, pinia: fromThePage },
    }),
  ],
  build: { target: 'chrome140', rolldownOptions: { input: './index.ts' } },
})
