import { callsService } from '@common/service-address'
import { servicePort } from '../transport/service-port'

/**
 * Returns whether a link that another user has written may be opened. Links to the engine's local service are
 * refused, unless they lead to an uploaded file: the service would treat them as requests of the signed-in
 * user.
 */
export function isHarmlessLink(link: string): boolean {
  return URL.canParse(link) && !callsService(link, servicePort())
}

/**
 * Returns the absolute address of a link that another user has written. Returns undefined if the link is
 * unsafe, or leads to something other than a page or file on the web.
 */
export function webAddress(link: string | undefined, base: string): string | undefined {
  if (!link || !URL.canParse(link, base)) return undefined
  const { protocol, href } = new URL(link, base)
  return /^https?:$/.test(protocol) && isHarmlessLink(href) ? href : undefined
}
