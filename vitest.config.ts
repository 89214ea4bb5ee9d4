import { join } from 'node:path'
import vue from '@vitejs/plugin-vue'
import tailwindcss from '@tailwindcss/vite'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { findChromium } from './sandbox/host/find-chromium.mjs'
import { aliases, root } from './scripts/layout.ts'

const browserTests = '**/*.browser.test.ts'

export default defineConfig({
  cacheDir: join(root, '.cache/vitest'),
  resolve: { alias: aliases },
  test: {
    reporters: ['default', './scripts/summary-reporter.ts'],
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          include: ['{main,bridge,common,renderer,sandbox,scripts}/**/*.test.ts'],
          exclude: [browserTests],
          testTimeout: 20_000,
          hookTimeout: 20_000,
        },
      },
      {
        extends: true,
        plugins: [vue(), tailwindcss()],
        test: {
          name: 'browser',
          include: [`renderer/${browserTests}`],
          setupFiles: ['renderer/test-setup.ts'],
          // One server hands all pages their modules: more of them at a time wait for it, and run out of time.
          maxWorkers: 2,
          sequence: { groupOrder: 1 },
          testTimeout: 30_000,
          // What a page shows after a click may take its time on a loaded machine.
          expect: { poll: { timeout: 10_000 } },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findChromium() } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        extends: true,
        test: {
          // The whole client: one at a time, since each starts an engine and the pages' server.
          name: 'client',
          include: ['tests/**/*.test.ts'],
          fileParallelism: false,
          // After the others: the shell would take an engine that another test runs for its own.
          sequence: { groupOrder: 2 },
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
})
