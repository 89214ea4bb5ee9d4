/** Where a link that somebody else has written leads; nowhere unless that is a page or a file on the web. */
export function webAddress(link: string | undefined, base: string): string | undefined {
  if (!link || !URL.canParse(link, base)) return undefined
  const { protocol, href } = new URL(link, base)
  return protocol === 'http:' || protocol === 'https:' ? href : undefined
}
