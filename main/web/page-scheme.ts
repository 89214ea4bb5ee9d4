import { resolve, sep } from 'node:path'
import { pathToFileURL } from 'node:url'
import { net, protocol } from 'electron'
import { log } from '../base/log'
import { rendererPath } from '../base/paths'
import { ownOrigin } from './own-pages'
import { getExtensionResourcePath } from './plugins'

const SCHEME = 'rpa'
const EXTENSIONS_HOST = 'extensions'

/**
 * The client's pages have `rpa:` addresses instead of `https:` addresses. This function lets them use the
 * same browser functions as web pages. Must be called before Electron is ready.
 */
export function grantRpaSchemePrivileges(): void {
  const privileges = {
    standard: true,
    secure: true,
    supportFetchAPI: true,
    corsEnabled: true,
    allowServiceWorkers: true,
  }
  protocol.registerSchemesAsPrivileged([{ scheme: SCHEME, privileges }])
}

/** Returns the absolute path of a file in a folder, or undefined if the path leads out of the folder. */
function fileInside(folder: string, path: string): string | undefined {
  const file = resolve(folder, `./${path}`)
  return file.startsWith(folder + sep) ? file : undefined
}

/**
 * Returns the path of the file to which an `rpa:` address leads. Addresses with the host `extensions` lead to
 * files of plug-ins, all others to files of the client's own pages.
 */
export function findPageFile(address: string): string | undefined {
  const { host, pathname } = new URL(address)
  const path = decodeURIComponent(pathname).slice(1)
  if (host !== EXTENSIONS_HOST) return fileInside(rendererPath, path)
  const [name = '', ...segments] = path.split('/')
  const folder = getExtensionResourcePath(name)
  return folder && fileInside(folder, segments.join('/'))
}

async function servePage({ url }: Request): Promise<Response> {
  try {
    const file = findPageFile(url)
    if (!file) return new Response(null, { status: 404 })
    const response = await net.fetch(pathToFileURL(file).href)
    if (new URL(url).host !== EXTENSIONS_HOST) return response
    const headers = new Headers(response.headers)
    headers.set('Access-Control-Allow-Origin', ownOrigin)
    return new Response(response.body, { status: response.status, headers })
  } catch (error) {
    log.error('rpa protocol file resolve error:', error)
    return new Response(null, { status: 404 })
  }
}

/** Lets the client's windows load pages with `rpa:` addresses. */
export function registerRpaProtocol(): void {
  protocol.handle(SCHEME, servePage)
}
