import { join } from 'node:path'
import { createServer, preview, type InlineConfig, type Plugin } from 'vite'
import { openInBrowserPlugin } from './browser-start.ts'
import { pagesPort, root } from './paths.ts'

export const pagesAddress = `http://localhost:${pagesPort}`

const identityPath = '/whose-pages'

/** A Vite plug-in with which other processes can find out from which project folder the pages are served. */
function identity(): Plugin {
  return {
    name: 'quorvix-identity',
    configureServer: ({ middlewares }) =>
      void middlewares.use(identityPath, (_request, response) => response.end(root)),
    configurePreviewServer: ({ middlewares }) =>
      void middlewares.use(identityPath, (_request, response) => response.end(root)),
  }
}

/** Resolves to whether another process already serves the pages of this project folder. */
export async function isServerRunning(): Promise<boolean> {
  try {
    return (await (await fetch(pagesAddress + identityPath)).text()) === root
  } catch {
    return false
  }
}

/**
 * Serves the pages of the client, either as they were built, or directly from their source files for
 * development.
 */
export async function servePages(fromSources: boolean): Promise<void> {
  const config: InlineConfig = {
    configFile: join(root, 'vite.config.ts'),
    logLevel: 'error',
    plugins: [identity(), openInBrowserPlugin()],
  }
  if (fromSources) await (await createServer(config)).listen()
  else await preview({ ...config, preview: { port: pagesPort, strictPort: true } })
}
