import { isSafeLink } from '@/foundation/helpers/safe-links'
import MarkdownIt from 'markdown-it'

// Ignore images, because loading them would send requests to any address that the text contains. Ignore link
// references, because each paragraph is converted separately, and the address may be in another paragraph.
const parser = new MarkdownIt({ html: false, breaks: true, linkify: true }).disable(['image', 'reference'])
// Don't turn a file name such as "main.py" into a link.
parser.linkify.set({ fuzzyLink: false, fuzzyEmail: false })
parser.validateLink = (address) => /^https?:\/\//i.test(address) && isSafeLink(address)
parser.renderer.rules.link_open = (tokens, index, options, _, renderer) => {
  tokens[index]?.attrSet('target', '_blank')
  tokens[index]?.attrSet('rel', 'noopener noreferrer')
  return renderer.renderToken(tokens, index, options)
}

/**
 * Number of paragraphs, lists or tables at the end of the text that are converted again whenever text is
 * added. The last one is still being written, and may turn out to be a part of the one before.
 */
const OPEN_BLOCKS = 2

/**
 * The HTML of a Markdown text that is still growing. `settled` is the HTML of `settledText`, the beginning of
 * the text, and never changes again. `open` is the HTML of the rest.
 */
export interface RenderedMarkdown {
  settledText: string
  settled: readonly string[]
  open: string
}

const emptyResult: RenderedMarkdown = { settledText: '', settled: [], open: '' }

/**
 * Converts Markdown to HTML without scripts or other dangerous content. If `source` is a longer version of a
 * text that was already converted, pass the previous result: then only the end is converted.
 */
export function renderMarkdown(source: string, previousResult = emptyResult): RenderedMarkdown {
  const text = source.replace(/\r\n?/g, '\n')
  const { settledText, settled } = text.startsWith(previousResult.settledText) ? previousResult : emptyResult
  const rest = text.slice(settledText.length)
  const tokens = parser.parse(rest, {})
  const html = (from: number, to?: number) =>
    parser.renderer.render(tokens.slice(from, to), parser.options, {})

  const firstOpen = tokens.filter(({ level, map }) => level === 0 && map).at(-OPEN_BLOCKS)
  const cut = firstOpen ? tokens.indexOf(firstOpen) : 0
  if (cut === 0) return { settledText, settled, open: html(0) }
  const lines = rest.split('\n', firstOpen?.map?.[0])
  return {
    settledText: `${settledText}${lines.join('\n')}\n`,
    settled: [...settled, html(0, cut)],
    open: html(cut),
  }
}
