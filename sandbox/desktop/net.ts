import { readFile } from 'node:fs/promises'
import { request, type RequestOptions } from 'node:http'
import { request as secureRequest } from 'node:https'
import { extname } from 'node:path'
import { fileURLToPath } from 'node:url'

const contentTypes: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.ico': 'image/x-icon',
  '.mp4': 'video/mp4',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
}

export const net = {
  /** Fetches a web address or, like Electron, a local file. */
  async fetch(url: string): Promise<Response> {
    if (!url.startsWith('file:')) return fetch(url)
    const path = fileURLToPath(url)
    const type = contentTypes[extname(path)] ?? 'application/octet-stream'
    return new Response(await readFile(path), { headers: { 'Content-Type': type } })
  },

  /**
   * Sends a request for the update library. Redirects aren't followed, because the library does this itself.
   */
  request(options: RequestOptions & { session?: object }) {
    const client = options.protocol === 'http:' ? request : secureRequest
    return client(options)
  },
}
