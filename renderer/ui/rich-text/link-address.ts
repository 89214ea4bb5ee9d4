import { isHarmlessLink } from '@/foundation/helpers/web-address'

/** One rule for the editor and the preview, so that a link that was accepted also works. */
export const isAllowedLink = (href: string) =>
  /^(https?|mailto|tel):/i.test(href.trim()) && isHarmlessLink(href)

/** An address as people type it, such as `example.com:8080`, with its scheme. */
export function withScheme(typed: string): string {
  const url = typed.trim()
  return /^(tel:|\w[\w+.-]*:(?!\d)|[/#?])/i.test(url) ? url : `https://${url}`
}
