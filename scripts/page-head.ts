import { join } from 'node:path'
import { build, type HtmlTagDescriptor, type Plugin } from 'vite'
import { aliases, root } from './paths.ts'

/**
 * Creates the content security policy of a page. Pages may only run the client's own scripts and plug-ins,
 * and only connect to the engine on this computer. Inline styles have to be allowed, because Ant Design Vue
 * needs them.
 */
const contentSecurityPolicy = (page: string) =>
  [
    "default-src 'self'",
    "script-src 'self' 'wasm-unsafe-eval' rpa://extensions",
    "style-src 'self' 'unsafe-inline' rpa://extensions",
    "img-src 'self' data: blob: https: rpa://extensions http://localhost:*",
    "media-src 'self' blob: http: https:",
    "font-src 'self' data: rpa://extensions",
    // In the main window, the user can test the connection to a language model, whose server can have any
    // address.
    `connect-src 'self' blob: data: rpa://extensions ws://127.0.0.1:* ws://localhost:* ${page === '/index.html' ? 'http: https:' : 'http://localhost:*'}`,
    "worker-src 'self' blob:",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ')

async function bundleClientSdk(): Promise<string> {
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: aliases },
    build: {
      write: false,
      target: 'chrome140',
      lib: {
        entry: join(root, 'renderer/client-sdk/index.ts'),
        formats: ['iife'],
        name: 'clientSdk',
        fileName: () => 'client-sdk.js',
      },
    },
  })
  const output = (Array.isArray(result) ? result[0] : result) as { output: { code?: string }[] }
  return output.output[0]?.code ?? ''
}

/**
 * A Vite plug-in that adds two things to every page: the content security policy, and the script
 * `client-sdk.js`, which defines functions for the page and for plug-ins.
 */
export function pageHeadPlugin(): Plugin {
  let served = false
  return {
    name: 'quorvix-page-head',
    configResolved(config) {
      served = config.command === 'serve'
    },
    configureServer(server) {
      server.middlewares.use('/client-sdk.js', (_request, response, next) => {
        bundleClientSdk().then((code) => {
          response.setHeader('Content-Type', 'text/javascript')
          response.end(code)
        }, next)
      })
    },
    async generateBundle() {
      this.emitFile({ type: 'asset', fileName: 'client-sdk.js', source: await bundleClientSdk() })
    },
    transformIndexHtml(_html, { path }): HtmlTagDescriptor[] {
      const sdk = {
        tag: 'script',
        attrs: { defer: true, src: '/client-sdk.js' },
        injectTo: 'head-prepend',
      } as const
      const icon = { tag: 'link', attrs: { rel: 'icon', href: '/icons/icon.png' } }
      // The development server adds its own scripts to the page. The security policy would block them, so
      // leave out the policy in development.
      if (served) return [sdk, icon]
      const policy = { 'http-equiv': 'Content-Security-Policy', content: contentSecurityPolicy(path) }
      return [{ tag: 'meta', attrs: policy, injectTo: 'head-prepend' }, sdk, icon]
    },
  }
}
