import { isSafeLink } from '@/foundation/helpers/safe-links'
import MarkdownIt from 'markdown-it'

// Don't load images, because the text could make the client send requests to any address. Don't support
// references, because each block is converted separately.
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
 * Number of blocks at the end that are converted again after each addition. The last block is still being
 * written, and may turn out to be a part of the block before it.
 */
const OPEN_BLOCKS = 2

/**
 * The HTML of a text that is still growing. The blocks in `settled` never change again, whatever follows
 * `settledText`.
 */
export interface RenderedMarkdown {
  settledText: string
  settled: readonly string[]
  open: string
}

const emptyResult: RenderedMarkdown = { settledText: '', settled: [], open: '' }

/**
 * Converts Markdown to HTML. The HTML is safe, whoever wrote the text. If `source` continues the text of
 * `previous`, only its end is converted.
 */
export function renderMarkdown(source: string, previous = emptyResult): RenderedMarkdown {
  const text = source.replace(/\r\n?/g, '\n')
  const { settledText, settled } = text.startsWith(previous.settledText) ? previous : emptyResult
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
