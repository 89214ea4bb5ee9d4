/**
 * Chromium serves no schemes but its own. Pages of an application's scheme stand under a reserved https
 * address there: `scheme://host/` is `https://host.scheme.invalid/`.
 */
export const schemes = new Set<string>()

export function toWeb(text: string): string {
  if (schemes.size === 0) return text
  const address = new RegExp(`\\b(${[...schemes].join('|')})://([\\w-]+)`, 'g')
  return text.replace(address, 'https://$2.$1.invalid')
}

export function fromWeb(text: string): string {
  return text.replace(/https:\/\/([\w-]+)\.([\w+-]+)\.invalid\b/g, (address, host, scheme) =>
    schemes.has(scheme) ? `${scheme}://${host}` : address,
  )
}

/** Applies a change to every text in what goes from a page to the application or back. */
export function mapTexts(value: unknown, change: (text: string) => string): unknown {
  if (typeof value === 'string') return change(value)
  if (Array.isArray(value)) return value.map((item) => mapTexts(item, change))
  if (value === null || typeof value !== 'object' || Object.getPrototypeOf(value) !== Object.prototype) {
    return value
  }
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, mapTexts(item, change)]))
}
