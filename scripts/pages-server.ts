import { join } from 'node:path'
import { createServer, preview, type InlineConfig, type Plugin } from 'vite'
import { browserStart } from './browser-start.ts'
import { pagesPort, root } from './layout.ts'

export const pagesAddress = `http://localhost:${pagesPort}`

const identityPath = '/whose-pages'

/** By this a later start knows that the pages come from the same folder. */
function identity(): Plugin {
  return {
    name: 'quorvix-identity',
    configureServer: ({ middlewares }) =>
      void middlewares.use(identityPath, (_request, response) => response.end(root)),
    configurePreviewServer: ({ middlewares }) =>
      void middlewares.use(identityPath, (_request, response) => response.end(root)),
  }
}

/** Whether an earlier start serves the pages of this folder already. */
export async function arePagesServed(): Promise<boolean> {
  try {
    return (await (await fetch(pagesAddress + identityPath)).text()) === root
  } catch {
    return false
  }
}

/** Serves the built pages, or for work on them their sources. */
export async function servePages(fromSources: boolean): Promise<void> {
  const config: InlineConfig = {
    configFile: join(root, 'vite.config.ts'),
    logLevel: 'error',
    plugins: [identity(), browserStart()],
  }
  if (fromSources) await (await createServer(config)).listen()
  else await preview({ ...config, preview: { port: pagesPort, strictPort: true } })
}
