import type { FastifyRequest } from 'fastify'

/** Any browser can show the pages from there. It has no shell that would let them read the answers. */
export const BROWSER_ORIGIN = 'http://localhost:1420'

const pageOrigins = ['rpa://localhost', BROWSER_ORIGIN]

/** The stand-in desktop shows the pages of `rpa://localhost` under another origin, and names it here. */
function isPageOrigin(origin: string): boolean {
  return pageOrigins.includes(origin) || origin === process.env.QUORVIX_SANDBOX_PAGE_ORIGIN
}

const ownHosts = new Set(['localhost', '127.0.0.1', '[::1]'])

/** What pages show as pictures and videos; a browser names no origin when it loads those. */
const mediaPaths = ['/api/resource/file/download']

/** Whether a request comes from the client's own pages, or from a program on this machine. */
export function isFromClient({ headers, hostname, url }: FastifyRequest): boolean {
  if (!ownHosts.has(hostname)) return false
  // What a foreign page has the browser fetch in advance looks as if the user had asked for it.
  if (headers['sec-purpose'] || headers.purpose) return false
  if (headers.origin) return isPageOrigin(headers.origin)
  const site = headers['sec-fetch-site']
  return !site || site === 'none' || mediaPaths.some((path) => url.startsWith(path))
}
