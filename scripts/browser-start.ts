import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Connect, Plugin } from 'vite'
import { ENGINE_MODULE, type SchedulerEvent } from '../common/engine-events.ts'
import { workFolder } from './paths.ts'

const ENGINE_START_LIMIT_MS = 30_000

export const browserStartPath = '/browser'

/**
 * Reads the engine's port from the log of the shell. The log may contain several ports, so return the last
 * one.
 */
async function readReportedPort(): Promise<number | undefined> {
  const log = await readFile(join(workFolder, 'logs/main.log'), 'utf8').catch(() => '')
  // For some messages of the engine, the log only contains the type. A complete message is JSON in Base64, so
  // it begins with `eyJ`, which stands for `{"`.
  return [...log.matchAll(new RegExp(`${ENGINE_MODULE} message: (eyJ\\S+)`, 'g'))]
    .map(([, payload = '']): SchedulerEvent => JSON.parse(Buffer.from(payload, 'base64').toString()))
    .flatMap((event) => (event.type === 'sync_cancel' ? event.msg.route_port : []))
    .at(-1)
}

async function waitForEnginePort(): Promise<number | undefined> {
  const limit = Date.now() + ENGINE_START_LIMIT_MS
  while (Date.now() < limit) {
    const port = await readReportedPort()
    // The port may belong to an engine that has ended. Therefore check whether an engine responds.
    const answer = port && (await fetch(`http://127.0.0.1:${port}`).catch(() => undefined))
    if (answer) return port
    await sleep(200)
  }
  return undefined
}

/**
 * Handles requests for the page with which users open the client in an ordinary browser. There is no shell in
 * this browser. Therefore the page stores the engine's port, and that the engine has started, before it opens
 * the client.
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

export function browserStartPlugin(): Plugin {
  return {
    name: 'quorvix-browser-start',
    configureServer: ({ middlewares }) => void middlewares.use(browserStartPath, openClientPages),
    configurePreviewServer: ({ middlewares }) => void middlewares.use(browserStartPath, openClientPages),
  }
}
