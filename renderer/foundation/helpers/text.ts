/**
 * Returns whether the text contains all characters of the pattern in the same order, with any other
 * characters between them. Ignores upper and lower case.
 */
export function fuzzyMatch(pattern: string, text: string): boolean {
  const wanted = pattern.toLowerCase()
  let matchedLength = 0
  for (const character of text.toLowerCase().split('')) {
    if (character === wanted[matchedLength]) matchedLength++
  }
  return matchedLength === wanted.length
}

/** Shortens a long text in the middle, so that its beginning and its end stay readable. */
export function ellipsisMiddle(text: string, maximum = 16): string {
  if (text.length <= maximum) return text
  const half = Math.floor(maximum / 2)
  return `${text.slice(0, half)}...${text.slice(text.length - half)}`
}

function characterWidth(text: string, index: number): 1 | 2 {
  const code = text.charCodeAt(index)
  return code >= 0x4e00 && code <= 0x9fa5 ? 2 : 1
}

/** Returns the width of a text in columns. A Chinese character takes two columns, any other character one. */
export function textWidth(text = ''): number {
  let width = 0
  for (let index = 0; index < text.length; index++) width += characterWidth(text, index)
  return width
}

/**
 * Returns the beginning of the text, cut to a width of at most `maximum` columns. A Chinese character takes
 * two columns.
 */
export function truncateByWidth(maximum = 32, text = ''): string {
  let width = 0
  for (let index = 0; index < text.length; index++) {
    width += characterWidth(text, index)
    if (width > maximum) return text.slice(0, index)
  }
  return text
}
