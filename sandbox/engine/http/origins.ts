import type { FastifyRequest } from 'fastify'

/**
 * Origin of the client's pages in development. They can also be opened in an ordinary browser. There, no
 * Electron shell allows the pages to read the responses, so the service has to send CORS headers.
 */
export const BROWSER_ORIGIN = 'http://localhost:1420'

const pageOrigins = ['rpa://localhost', BROWSER_ORIGIN]

/**
 * Whether an origin belongs to the client's pages. Usually this is `rpa://localhost`. The sandbox's
 * replacement for Electron uses another origin, and stores it in the environment variable below.
 */
function isPageOrigin(origin: string): boolean {
  return pageOrigins.includes(origin) || origin === process.env.QUORVIX_SANDBOX_PAGE_ORIGIN
}

const ownHosts = new Set(['localhost', '127.0.0.1', '[::1]'])

/**
 * Paths of images and videos that the client's pages display. Browsers send no `Origin` header when they load
 * images and videos.
 */
const mediaPaths = ['/api/resource/file/download']

/**
 * Whether a request comes from the client's own pages or from a program on this computer. Requests of other
 * web pages are rejected.
 */
export function isFromClient({ headers, hostname, url }: FastifyRequest): boolean {
  if (!ownHosts.has(hostname)) return false
  // Any web page can make the browser load an address in advance. Such a request looks as if the user had
  // entered the address, and differs only by one of these headers.
  if (headers['sec-purpose'] || headers.purpose) return false
  if (headers.origin) return isPageOrigin(headers.origin)
  const site = headers['sec-fetch-site']
  return !site || site === 'none' || mediaPaths.some((path) => url.startsWith(path))
}
