/**
 * The URL schemes that the application has registered. Chromium can't load pages from such schemes, so the
 * sandbox replaces them by https addresses: `scheme://host/` becomes `https://host.scheme.invalid/`.
 */
export const applicationSchemes = new Set<string>()

export function replaceApplicationSchemesWithHttps(text: string): string {
  if (applicationSchemes.size === 0) return text
  const address = new RegExp(`\\b(${[...applicationSchemes].join('|')})://([\\w-]+)`, 'g')
  return text.replace(address, 'https://$2.$1.invalid')
}

export function replaceHttpsWithSchemes(text: string): string {
  return text.replace(/https:\/\/([\w-]+)\.([\w+-]+)\.invalid\b/g, (address, host, scheme) =>
    applicationSchemes.has(scheme) ? `${scheme}://${host}` : address,
  )
}

/** Applies `change` to all strings in a value, including strings in nested arrays and objects. */
export function mapStrings(value: unknown, change: (text: string) => string): unknown {
  if (typeof value === 'string') return change(value)
  if (Array.isArray(value)) return value.map((item) => mapStrings(item, change))
  if (value === null || typeof value !== 'object' || Object.getPrototypeOf(value) !== Object.prototype) {
    return value
  }
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, mapStrings(item, change)]))
}
