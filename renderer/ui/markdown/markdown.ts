import { isHarmlessLink } from '@/foundation/helpers/web-address'
import MarkdownIt from 'markdown-it'

// A picture would be fetched from wherever the writer likes, and a reference would reach across the blocks.
const parser = new MarkdownIt({ html: false, breaks: true, linkify: true }).disable(['image', 'reference'])
// "main.py" is a file, not an address.
parser.linkify.set({ fuzzyLink: false, fuzzyEmail: false })
parser.validateLink = (address) => /^https?:\/\//i.test(address) && isHarmlessLink(address)
parser.renderer.rules.link_open = (tokens, index, options, _, renderer) => {
  tokens[index]?.attrSet('target', '_blank')
  tokens[index]?.attrSet('rel', 'noopener noreferrer')
  return renderer.renderToken(tokens, index, options)
}

/** The last block is still being written, and may yet turn out to be a part of the one before it. */
const OPEN_BLOCKS = 2

/** The HTML of a text that may grow: `settled` stays as it is whatever follows `settledText`. */
export interface Rendered {
  settledText: string
  settled: readonly string[]
  open: string
}

const nothing: Rendered = { settledText: '', settled: [], open: '' }

/** Safe for a text from anywhere. Of a text that continues the former one, only the end is read. */
export function renderMarkdown(source: string, former = nothing): Rendered {
  const text = source.replace(/\r\n?/g, '\n')
  const { settledText, settled } = text.startsWith(former.settledText) ? former : nothing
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
