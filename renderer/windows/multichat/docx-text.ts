import { strFromU8, unzipSync } from 'fflate'

const BODY = 'word/document.xml'
/** A small archive can unpack to any size. */
const LARGEST_BODY = 100_000_000

const endings: Record<string, string> = { p: '\n', br: '\n', tab: '\t' }

function textIn(element: Element): string {
  if (element.localName === 't') return element.textContent
  // The tab stops in a paragraph's properties are no tabs, and a fallback repeats what stands before it.
  if (['pPr', 'Fallback'].includes(element.localName)) return ''
  return [...element.children].map(textIn).join('') + (endings[element.localName] ?? '')
}

export function docxText(bytes: Uint8Array): string {
  const body = unzipSync(bytes, {
    filter: ({ name, originalSize }) => name === BODY && originalSize < LARGEST_BODY,
  })[BODY]
  if (!body) return ''
  return textIn(new DOMParser().parseFromString(strFromU8(body), 'application/xml').documentElement)
}
