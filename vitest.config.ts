import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import vue from '@vitejs/plugin-vue'
import tailwindcss from '@tailwindcss/vite'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { findChromium } from './sandbox/host/find-chromium.mjs'
import { aliases, pageAliases, root } from './scripts/layout.ts'
import { plainLibraries } from './scripts/plain-libraries.ts'

const browserTests = '**/*.browser.test.ts'

/** These count on the usual ports, so only one of them runs at a time. */
const shellTests =
  'tests/{engine-process,foreign-page,newcomer,quit,restart,services,shell,sign-in,start,tray,updates}.test.ts'

/** How long a test waits for what is to come. Only a failing one waits it out, so it allows for a loaded machine. */
const waitsUpTo = (patience: number) => ({ expect: { poll: { timeout: patience } }, provide: { patience } })

const wholeClient = { testTimeout: 120_000, hookTimeout: 120_000, ...waitsUpTo(30_000) }

export default defineConfig({
  cacheDir: join(root, '.cache/vitest'),
  resolve: { alias: aliases },
  test: {
    reporters: ['default', './scripts/summary-reporter.ts'],
    setupFiles: ['scripts/patient-waits.ts'],
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          include: ['{main,bridge,common,renderer,sandbox,scripts}/**/*.test.ts'],
          exclude: [browserTests],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          ...waitsUpTo(15_000),
        },
      },
      {
        extends: true,
        plugins: [vue(), tailwindcss(), plainLibraries()],
        resolve: { alias: pageAliases },
        test: {
          name: 'browser',
          include: [`renderer/${browserTests}`],
          setupFiles: ['renderer/test-setup.ts'],
          // One server hands all pages their modules: more of them at a time wait for it, and run out of time.
          maxWorkers: 2,
          sequence: { groupOrder: 1 },
          testTimeout: 30_000,
          ...waitsUpTo(10_000),
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath: findChromium() },
              // Mocks need the browser to hold back requests. A busy page may miss that this has begun, and import the
              // real module. With credentials, whatever they are, it begins with the browser and never ends.
              contextOptions: { httpCredentials: { username: '', password: '' } },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'shell',
          include: [shellTests],
          fileParallelism: false,
          // After the others: their engines would take these ports.
          sequence: { groupOrder: 2 },
          ...wholeClient,
        },
      },
      {
        extends: true,
        test: {
          name: 'client',
          include: ['tests/**/*.test.ts'],
          exclude: [shellTests],
          // Each is a browser, a shell and an engine.
          maxWorkers: Math.ceil(availableParallelism() / 3),
          sequence: { groupOrder: 3 },
          ...wholeClient,
        },
      },
    ],
  },
})
