/** Whether the pattern's characters stand in the text in their order, with anything between them. */
export function fuzzyMatch(pattern: string, text: string): boolean {
  const wanted = pattern.toLowerCase()
  let found = 0
  for (const unit of text.toLowerCase().split('')) {
    if (unit === wanted[found]) found++
  }
  return found === wanted.length
}

/** Cuts a long text in its middle, so that its beginning and its end stay readable. */
export function ellipsisMiddle(text: string, maximum = 16): string {
  if (text.length <= maximum) return text
  const half = Math.floor(maximum / 2)
  return `${text.slice(0, half)}...${text.slice(text.length - half)}`
}

function unitWidth(text: string, index: number): 1 | 2 {
  const code = text.charCodeAt(index)
  return code >= 0x4e00 && code <= 0x9fa5 ? 2 : 1
}

/** Width in half-width columns: a Chinese character takes two. */
export function textWidth(text = ''): number {
  let width = 0
  for (let index = 0; index < text.length; index++) width += unitWidth(text, index)
  return width
}

/** The longest beginning of the text that is no wider than the maximum. */
export function truncateByWidth(maximum = 32, text = ''): string {
  let width = 0
  for (let index = 0; index < text.length; index++) {
    width += unitWidth(text, index)
    if (width > maximum) return text.slice(0, index)
  }
  return text
}
