import type { FastifyRequest } from 'fastify'

/**
 * Origin of the client's pages in development. The user can also open these pages in an ordinary browser.
 * Such a browser only lets the pages read the server's responses if the server sends CORS headers.
 */
export const BROWSER_ORIGIN = 'http://localhost:1420'

const pageOrigins = ['rpa://localhost', BROWSER_ORIGIN]

/**
 * Whether an origin belongs to the client's pages. If the sandbox's replacement for Electron displays the
 * pages, they have another origin, which is stored in the environment variable below.
 */
function isPageOrigin(origin: string): boolean {
  return pageOrigins.includes(origin) || origin === process.env.QUORVIX_SANDBOX_PAGE_ORIGIN
}

const ownHosts = new Set(['localhost', '127.0.0.1', '[::1]'])

/**
 * Paths of images and videos that the client's pages display. Browsers send no `Origin` header when they load
 * an image or video, so requests for these paths are accepted without this header.
 */
const mediaPaths = ['/api/resource/file/download']

/**
 * Whether a request comes from the client's own pages or from a program on this computer. Requests of other
 * web pages are rejected.
 */
export function isFromClient({ headers, hostname, url }: FastifyRequest): boolean {
  if (!ownHosts.has(hostname)) return false
  // Reject requests that a browser sends in advance, before the user opens the address. Any web page can
  // cause such requests. Except for these headers, they look as if the user had entered the address.
  if (headers['sec-purpose'] || headers.purpose) return false
  if (headers.origin) return isPageOrigin(headers.origin)
  const site = headers['sec-fetch-site']
  return !site || site === 'none' || mediaPaths.some((path) => url.startsWith(path))
}
