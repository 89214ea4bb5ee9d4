import type { Protocol } from 'electron'
import {
  replaceHttpsWithSchemes,
  applicationSchemes,
  replaceApplicationSchemesWithHttps,
} from './web-address'

type Handler = (request: Request) => Response | Promise<Response>
type ImplementedMembers = Pick<Protocol, 'registerSchemesAsPrivileged' | 'handle'>

const handlers = new Map<string, Handler>()

export const protocol: ImplementedMembers = {
  registerSchemesAsPrivileged(registered) {
    for (const { scheme } of registered) {
      applicationSchemes.add(scheme)
      // The sandbox engine only accepts requests from known origins. It reads the origin of the application's
      // pages from this variable.
      process.env.QUORVIX_SANDBOX_PAGE_ORIGIN = replaceApplicationSchemesWithHttps(`${scheme}://localhost`)
    }
  },
  handle: (scheme, handler) => void handlers.set(scheme, handler),
}

const isText = /^text\/|json|javascript|svg/

/**
 * Lets the application answer a request to one of its own URL schemes. Resolves to the response in the format
 * of Chromium's debugging protocol, or to undefined if the address has another scheme.
 */
export async function answerSchemeRequest({ url, method }: { url: string; method: string }) {
  const address = replaceHttpsWithSchemes(url)
  const handler = handlers.get(new URL(address).protocol.slice(0, -1))
  if (!handler) return undefined
  const response = await handler(new Request(address, { method }))
  const content = Buffer.from(await response.arrayBuffer())
  // The content may also contain addresses with the application's own URL schemes, for example in a security
  // policy. Chromium doesn't know these schemes, so replace them by https addresses.
  const body = isText.test(response.headers.get('Content-Type') ?? '')
    ? Buffer.from(replaceApplicationSchemesWithHttps(content.toString()))
    : content
  return {
    responseCode: response.status,
    responseHeaders: [...response.headers]
      .filter(([name]) => name !== 'content-length')
      .map(([name, value]) => ({ name, value: replaceApplicationSchemesWithHttps(value) })),
    body: body.toString('base64'),
  }
}
