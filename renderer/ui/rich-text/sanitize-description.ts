import DOMPurify from 'dompurify'
import { tableCellClass, tableHeaderClass, tableRowClass, textClass } from './ant-classes'
import { isAllowedLink } from './link-address'

const knownClasses = new Set(
  [textClass, tableRowClass, tableHeaderClass, tableCellClass].flatMap((classes) => classes.split(' ')),
)

const blocks = [
  'p',
  'h1',
  'h2',
  'h3',
  'h4',
  'h5',
  'h6',
  'ul',
  'ol',
  'li',
  'blockquote',
  'pre',
  'hr',
  'br',
  'img',
]
const marks = ['strong', 'b', 'em', 'i', 'u', 's', 'code', 'a']
const tables = ['table', 'colgroup', 'col', 'thead', 'tbody', 'tr', 'th', 'td']

const purifier = DOMPurify(window)

purifier.addHook('uponSanitizeAttribute', (element, attribute) => {
  if (attribute.attrName === 'class') {
    const kept = attribute.attrValue.split(/\s+/).filter((name) => knownClasses.has(name))
    attribute.attrValue = kept.join(' ')
    attribute.keepAttr = kept.length > 0
  }
  if (attribute.attrName === 'style') {
    // Keep only the widths of table columns, because the editor writes no other styles.
    attribute.keepAttr =
      /^(table|col)$/i.test(element.nodeName) && /^(min-)?width:\s*[\d.]+px;?$/.test(attribute.attrValue)
  }
  if (attribute.attrName === 'href') {
    attribute.keepAttr = isAllowedLink(attribute.attrValue)
  }
})

purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.nodeName !== 'A') return
  // Open links in a new window, so that they don't replace the client's page.
  element.setAttribute('target', '_blank')
  element.setAttribute('rel', 'noopener noreferrer nofollow')
})

/**
 * Removes all HTML that the text editor can't produce. The description of a shared robot is written by
 * another user, and could contain scripts.
 */
export function sanitizeDescription(html: string): string {
  return purifier.sanitize(html, {
    ALLOWED_TAGS: [...blocks, ...marks, ...tables, '#text'],
    ALLOWED_ATTR: ['href', 'src', 'alt', 'class', 'style', 'colspan', 'rowspan', 'colwidth', 'start'],
    ALLOW_ARIA_ATTR: false,
    ALLOW_DATA_ATTR: false,
  })
}
