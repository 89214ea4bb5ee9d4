import { strFromU8, unzipSync } from 'fflate'

const BODY = 'word/document.xml'
/**
 * The maximum size of the unpacked text in bytes. Without a limit, even a small file could fill the memory.
 */
const LARGEST_BODY = 100_000_000

const endings: Record<string, string> = { p: '\n', br: '\n', tab: '\t' }

function extractText(element: Element): string {
  if (element.localName === 't') return element.textContent
  // Skip the properties of a paragraph, because they define tab stops, which aren't part of the text. Also
  // skip fallbacks, because they repeat the content of the element before them.
  if (['pPr', 'Fallback'].includes(element.localName)) return ''
  return [...element.children].map(extractText).join('') + (endings[element.localName] ?? '')
}

export function extractDocxText(bytes: Uint8Array): string {
  const body = unzipSync(bytes, {
    filter: ({ name, originalSize }) => name === BODY && originalSize < LARGEST_BODY,
  })[BODY]
  if (!body) return ''
  return extractText(new DOMParser().parseFromString(strFromU8(body), 'application/xml').documentElement)
}
