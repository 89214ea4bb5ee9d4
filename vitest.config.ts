import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import vue from '@vitejs/plugin-vue'
import tailwindcss from '@tailwindcss/vite'
import { playwright } from '@vitest/browser-playwright'
import { Mutex } from 'es-toolkit'
import { defineConfig } from 'vitest/config'
import { findChromium } from './sandbox/host/find-chromium.mjs'
import { aliases, pageAliases, root } from './scripts/paths.ts'
import { keepLibrariesUnchangedPlugin } from './scripts/unchanged-libraries-plugin.ts'

const browserTests = '**/*.browser.test.ts'

/** These tests start the client with its normal ports, so only one of them can run at a time. */
const shellTests =
  'tests/{engine-process,foreign-page,newcomer,quit,restart,services,shell,sign-in,start,tray,updates}.test.ts'

/**
 * Returns options that set how long tests wait for an expected result. Only failing tests wait for the whole
 * time, so it can be long enough for a slow computer.
 */
const waitsUpTo = (patience: number) => ({ expect: { poll: { timeout: patience } }, provide: { patience } })

/**
 * Test pages run at the same time, but share one clipboard. `with-clipboard.ts` locks the clipboard for a
 * test.
 */
const clipboard = new Mutex()

const wholeClient = { testTimeout: 120_000, hookTimeout: 120_000, ...waitsUpTo(30_000) }

export default defineConfig({
  cacheDir: join(root, '.cache/vitest'),
  resolve: { alias: aliases },
  test: {
    reporters: ['default', './scripts/summary-reporter.ts'],
    setupFiles: ['scripts/longer-timeouts.ts'],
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
        plugins: [vue(), tailwindcss(), keepLibrariesUnchangedPlugin()],
        resolve: { alias: pageAliases },
        test: {
          name: 'browser',
          include: [`renderer/${browserTests}`],
          setupFiles: ['renderer/test-setup.ts'],
          // All test pages load their code from a single server. With more workers, the server would be too
          // slow, and tests would time out.
          maxWorkers: 2,
          sequence: { groupOrder: 1 },
          testTimeout: 30_000,
          ...waitsUpTo(10_000),
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            commands: {
              lockClipboard: () => clipboard.acquire(),
              unlockClipboard: () => clipboard.release(),
            },
            provider: playwright({
              // By default, Playwright hides scrollbars, which take space from the content in the real client.
              launchOptions: { executablePath: findChromium(), ignoreDefaultArgs: ['--hide-scrollbars'] },
              // `vi.mock` only works if the browser's requests are intercepted. Playwright may begin with
              // this too late, so that a test uses the real code instead. With `httpCredentials`, Playwright
              // intercepts all requests from the beginning.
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
          // Don't run these tests together with others, whose engines would use the same ports.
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
          // Each of these tests starts several programs: the client, a browser and an engine. So run fewer
          // tests at a time.
          maxWorkers: Math.ceil(availableParallelism() / 3),
          sequence: { groupOrder: 3 },
          ...wholeClient,
        },
      },
    ],
  },
})
