import { cpSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { chromium, type Page } from 'playwright'
import { build, preview } from 'vite'
import { getAccountByPhone } from '../../sandbox/engine/console/accounts/find-account.ts'
import { demoAccount } from '../../sandbox/engine/samples/demo-account.ts'
import { openEngine } from '../../sandbox/engine/open-engine.ts'
import { startServer } from '../../sandbox/engine/start-server.ts'
import { saveSession } from '../../sandbox/engine/state/session.ts'
import { findChromium } from '../../sandbox/host/find-chromium.mjs'
import { aliases, appFolder, pagesPort, root } from '../paths.ts'

/**
 * The folder with the pages that are only used by benchmarks. Most of them are minimal pages for comparison
 * with the client.
 */
const benchmarkPages = join(import.meta.dirname, 'pages')

/**
 * Builds the pages that only benchmarks use, and serves them together with the pages of the client, so that
 * all pages have the same origin. Resolves to this origin.
 */
async function servePages(): Promise<string> {
  const outDir = join(root, 'out/bench')
  rmSync(outDir, { recursive: true, force: true })
  cpSync(join(appFolder, 'renderer'), outDir, { recursive: true })
  const input = readdirSync(benchmarkPages).filter((file) => file.endsWith('.html'))
  await build({
    configFile: false,
    root: benchmarkPages,
    logLevel: 'error',
    plugins: [vue(), tailwindcss()],
    resolve: { alias: aliases },
    build: {
      outDir,
      emptyOutDir: false,
      target: 'chrome140',
      rolldownOptions: { input: input.map((file) => join(benchmarkPages, file)) },
    },
  })
  const server = await preview({
    configFile: false,
    root,
    logLevel: 'error',
    build: { outDir },
    // The sandbox engine only accepts requests from pages on this port.
    preview: { port: pagesPort, strictPort: true },
  })
  return new URL(server.resolvedUrls?.local[0] ?? '').origin
}

async function startClient() {
  const origin = await servePages()
  const workFolder = mkdtempSync(join(tmpdir(), 'quorvix-bench-'))
  process.on('exit', () => rmSync(workFolder, { recursive: true }))
  const engine = openEngine({ workFolder, isOffline: false, emit: () => {} })
  const port = await startServer(engine)
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--disable-features=LocalNetworkAccessChecks'],
  })
  return { origin, engine, port, browser }
}

let client: ReturnType<typeof startClient> | undefined

/**
 * Starts the built client in a browser, and a sandbox engine in this process. All benchmarks share the same
 * client, so later calls don't start another one.
 */
export const startSharedClient = (): ReturnType<typeof startClient> => (client ??= startClient())

/**
 * Opens an empty page in a new browser context. The local storage already contains the port of the engine,
 * without which the client wouldn't work, and the entries of `stored`.
 */
export async function openWindow(stored: Record<string, string> = {}): Promise<Page> {
  const { origin, port, browser } = await startSharedClient()
  const context = await browser.newContext({ baseURL: origin, viewport: { width: 1280, height: 750 } })
  await context.addInitScript(
    (entries) => {
      for (const [name, value] of Object.entries(entries)) localStorage.setItem(name, value)
      sessionStorage.setItem('launch', '1')
    },
    { route_port: String(port), ...stored },
  )
  return context.newPage()
}

/**
 * Signs in with the demo account. Resolves to the entries that the main window expects in the local storage
 * after the user has signed in.
 */
export async function signInDemoAccount(): Promise<{ tenantId: string }> {
  const { state } = (await startSharedClient()).engine
  const accountId = getAccountByPhone(state, demoAccount.phone).id
  const tenantId = state.workspaces.find((workspace) => workspace.accountId === accountId)?.id ?? ''
  saveSession(state, { accountId, workspaceId: tenantId })
  return { tenantId }
}
