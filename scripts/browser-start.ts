import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Connect, Plugin } from 'vite'
import { ENGINE_MODULE, type SchedulerEvent } from '../common/engine-events.ts'
import { workFolder } from './layout.ts'

const ENGINE_START_LIMIT_MS = 30_000

export const browserStartPath = '/browser'

/** The port that the engine reported last, as the shell's log has it. */
async function reportedPort(): Promise<number | undefined> {
  const log = await readFile(join(workFolder, 'logs/main.log'), 'utf8').catch(() => '')
  // Of some messages the log holds only the type; a whole one begins with `{"` in base64.
  return [...log.matchAll(new RegExp(`${ENGINE_MODULE} message: (eyJ\\S+)`, 'g'))]
    .map(([, payload = '']): SchedulerEvent => JSON.parse(Buffer.from(payload, 'base64').toString()))
    .flatMap((event) => (event.type === 'sync_cancel' ? event.msg.route_port : []))
    .at(-1)
}

async function runningEnginePort(): Promise<number | undefined> {
  const limit = Date.now() + ENGINE_START_LIMIT_MS
  while (Date.now() < limit) {
    const port = await reportedPort()
    // The log may still speak of an earlier engine.
    const answer = port && (await fetch(`http://127.0.0.1:${port}`).catch(() => undefined))
    if (answer) return port
    await sleep(200)
  }
  return undefined
}

/**
 * Lets any browser open the pages: this one leaves there what the shell would have told them, the engine's
 * port and that its start has been seen to.
 */
const openPages: Connect.NextHandleFunction = (_request, response, next) => {
  runningEnginePort().then((port) => {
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

export function browserStart(): Plugin {
  return {
    name: 'quorvix-browser-start',
    configureServer: ({ middlewares }) => void middlewares.use(browserStartPath, openPages),
    configurePreviewServer: ({ middlewares }) => void middlewares.use(browserStartPath, openPages),
  }
}
