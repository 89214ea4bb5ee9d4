import { callsLocalService } from '@common/service-address'
import { getServicePort } from '../transport/service-port'

/**
 * Returns whether a link that another user has written may be opened. Links to the engine's local service are
 * refused, unless they lead to an uploaded file: the service would treat them as requests of the signed-in
 * user.
 */
export function isSafeLink(link: string): boolean {
  return URL.canParse(link) && !callsLocalService(link, getServicePort())
}

/**
 * Returns the absolute address of a link that another user has written. Returns undefined if the link is
 * unsafe, or leads to something other than a page or file on the web.
 */
export function toSafeWebAddress(link: string | undefined, base: string): string | undefined {
  if (!link || !URL.canParse(link, base)) return undefined
  const { protocol, href } = new URL(link, base)
  return /^https?:$/.test(protocol) && isSafeLink(href) ? href : undefined
}
