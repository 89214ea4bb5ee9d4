import { callsService } from '@common/service-address'
import { servicePort } from '../transport/service-port'

/**
 * Whether a link that somebody else has written may be opened. One to the service on this machine may not: it would
 * count as a request of the client.
 */
export function isHarmlessLink(link: string): boolean {
  return URL.canParse(link) && !callsService(link, servicePort())
}

/** Where a link that somebody else has written leads; nowhere unless that is a page or a file on the web. */
export function webAddress(link: string | undefined, base: string): string | undefined {
  if (!link || !URL.canParse(link, base)) return undefined
  const { protocol, href } = new URL(link, base)
  return /^https?:$/.test(protocol) && isHarmlessLink(href) ? href : undefined
}
