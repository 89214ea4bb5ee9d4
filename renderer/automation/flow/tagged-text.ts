interface TaggedPiece {
  type: 'ele' | 'other' | 'string'
  value: string
}

const ELEMENT = 'e.'

/**
 * Splits the HTML text of an input field into plain texts and values, such as elements. A value is stored as
 * an HTML tag like `<tavrix data-type="e." data-value="Send">`.
 */
export function parseTaggedText(text: string, plainElementRefs = true): TaggedPiece[] {
  const html = text
    .replace(/<p><br><\/p>|<br>/g, '')
    .replace(/&nbsp;/gi, ' ')
    .replaceAll('<p></p>', '')
  const hasTags = html.includes('<tavrix')

  return html
    .split(/<tavrix|<\/tavrix>/)
    .filter(Boolean)
    .map((part) => {
      if (!hasTags || !part.includes('data-value')) {
        return { type: 'string', value: part.replace(/<p(?:\s[^>]*)?>([^]*?)<\/p>/gi, '$1') }
      }
      const attribute = (name: string) => new RegExp(String.raw`${name}="(\S*)"`).exec(part)?.[1] ?? ''
      const value = attribute('data-value')
      if (attribute('data-type') !== ELEMENT) return { type: 'other', value }
      return { type: 'ele', value: plainElementRefs ? value : `e["${value}"]` }
    })
}
