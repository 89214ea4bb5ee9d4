import { isSafeLink } from '@/foundation/helpers/safe-links'

/**
 * Whether a description may contain this link. The editor and the preview share the rule, so that a link that
 * was accepted in the editor also works in the preview.
 */
export const isAllowedLink = (href: string) => /^(https?|mailto|tel):/i.test(href.trim()) && isSafeLink(href)

/** Adds `https://` to a typed address without a scheme, such as `example.com:8080`. */
export function addMissingScheme(typed: string): string {
  const url = typed.trim()
  return /^(tel:|\w[\w+.-]*:(?!\d)|[/#?])/i.test(url) ? url : `https://${url}`
}
