import { isUnsafeLocalServerAddress } from '@common/unsafe-local-server-address'
import { getLocalServerPort } from '../transport/local-server-port'

/**
 * Returns whether it is safe to open a link that another user has written. A link to the engine's local
 * server could change data of the signed-in user, so it is only safe if it leads to an uploaded file.
 */
export function isSafeLink(link: string): boolean {
  return URL.canParse(link) && !isUnsafeLocalServerAddress(link, getLocalServerPort())
}

/**
 * Returns the absolute address of a link that another user has written. Returns undefined if the link isn't
 * safe, or is no web address.
 */
export function toSafeWebAddress(link: string | undefined, baseAddress: string): string | undefined {
  if (!link || !URL.canParse(link, baseAddress)) return undefined
  const { protocol, href } = new URL(link, baseAddress)
  return /^https?:$/.test(protocol) && isSafeLink(href) ? href : undefined
}
