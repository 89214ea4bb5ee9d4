import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Connect, Plugin } from 'vite'
import { ENGINE_MODULE, type SchedulerEvent } from '../common/engine-events.ts'
import { workFolder } from './paths.ts'

const ENGINE_START_LIMIT_MS = 30_000

export const browserStartPath = '/browser'

/**
 * Reads the port of the engine from the log of Electron's main process. The log may also contain the ports of
 * earlier starts, so return the last one.
 */
async function readReportedPort(): Promise<number | undefined> {
  const log = await readFile(join(workFolder, 'logs/main.log'), 'utf8').catch(() => '')
  // Some messages of the engine are logged without their content. A message with its content is JSON in
  // Base64, so it begins with `eyJ`, which stands for `{"`.
  return [...log.matchAll(new RegExp(`${ENGINE_MODULE} message: (eyJ\\S+)`, 'g'))]
    .map(([, payload = '']): SchedulerEvent => JSON.parse(Buffer.from(payload, 'base64').toString()))
    .flatMap((event) => (event.type === 'sync_cancel' ? event.msg.route_port : []))
    .at(-1)
}

async function waitForEnginePort(): Promise<number | undefined> {
  const limit = Date.now() + ENGINE_START_LIMIT_MS
  while (Date.now() < limit) {
    const port = await readReportedPort()
    // The engine that has used this port may have ended. So check whether an engine responds.
    const answer = port && (await fetch(`http://127.0.0.1:${port}`).catch(() => undefined))
    if (answer) return port
    await sleep(200)
  }
  return undefined
}

/**
 * Handles requests for the page with which users open the client in an ordinary browser. There, Electron's
 * main process can't tell the client that the engine has started, and on which port. So this page stores
 * both, and then opens the client.
 */
const openClientPages: Connect.NextHandleFunction = (_request, response, next) => {
  waitForEnginePort().then((port) => {
    response.setHeader('Content-Type', 'text/html')
    response.end(
      port
        ? `<script>
            localStorage.setItem('route_port', '${port}')
            sessionStorage.setItem('launch', '1')
            location.replace('/boot.html')
          </script>`
        : 'The engine is not running: start the client with <code>npm start</code>.',
    )
  }, next)
}

export function openInBrowserPlugin(): Plugin {
  return {
    name: 'quorvix-browser-start',
    configureServer: ({ middlewares }) => void middlewares.use(browserStartPath, openClientPages),
    configurePreviewServer: ({ middlewares }) => void middlewares.use(browserStartPath, openClientPages),
  }
}
