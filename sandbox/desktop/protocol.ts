import type { Protocol } from 'electron'
import { fromWeb, schemes, toWeb } from './web-address'

type Handler = (request: Request) => Response | Promise<Response>
type Calls = Pick<Protocol, 'registerSchemesAsPrivileged' | 'handle'>

const handlers = new Map<string, Handler>()

export const protocol: Calls = {
  registerSchemesAsPrivileged(registered) {
    for (const { scheme } of registered) {
      schemes.add(scheme)
      // The sandbox engine answers only the origins that it knows.
      process.env.QUORVIX_SANDBOX_PAGE_ORIGIN = toWeb(`${scheme}://localhost`)
    }
  },
  handle: (scheme, handler) => void handlers.set(scheme, handler),
}

const isText = /^text\/|json|javascript|svg/

/** What the application answers to an address of one of its schemes, in the form that Chromium's protocol has. */
export async function answerFromScheme({ url, method }: { url: string; method: string }) {
  const address = fromWeb(url)
  const handler = handlers.get(new URL(address).protocol.slice(0, -1))
  if (!handler) return undefined
  const response = await handler(new Request(address, { method }))
  const content = Buffer.from(await response.arrayBuffer())
  // Addresses of the scheme stand in security policies and in the manifests of plug-ins.
  const body = isText.test(response.headers.get('Content-Type') ?? '')
    ? Buffer.from(toWeb(content.toString()))
    : content
  return {
    responseCode: response.status,
    responseHeaders: [...response.headers]
      .filter(([name]) => name !== 'content-length')
      .map(([name, value]) => ({ name, value: toWeb(value) })),
    body: body.toString('base64'),
  }
}
