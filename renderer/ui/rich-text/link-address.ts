import { isSafeLink } from '@/foundation/helpers/safe-links'

/**
 * Returns whether a formatted text may contain a link to this address. The editor and the preview use the
 * same rule, so that every link that the user can insert also works in the preview.
 */
export const isAllowedLink = (href: string) => /^(https?|mailto|tel):/i.test(href.trim()) && isSafeLink(href)

/** Adds `https://` to a typed address without a scheme, such as `example.com:8080`. */
export function addMissingScheme(typedAddress: string): string {
  const url = typedAddress.trim()
  return /^(tel:|\w[\w+.-]*:(?!\d)|[/#?])/i.test(url) ? url : `https://${url}`
}
