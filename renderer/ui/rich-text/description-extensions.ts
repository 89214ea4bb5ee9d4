import { Link } from '@tiptap/extension-link'
import { TableKit } from '@tiptap/extension-table'
import { Placeholder } from '@tiptap/extensions/placeholder'
import { StarterKit } from '@tiptap/starter-kit'
import type { Extensions } from '@tiptap/vue-3'
import { DescriptionImage } from './image'
import { tableCellClass, tableHeaderClass, tableRowClass, textClass } from './ant-classes'
import { isAllowedLink } from './link-address'

const textAttributes = { HTMLAttributes: { class: textClass } }

/**
 * Returns the extensions that the text editor needs for headings, lists, links, images and tables. If you add
 * an extension, `sanitizeDescription` has to allow its HTML elements.
 */
export function createTextEditorExtensions(placeholder: () => string): Extensions {
  return [
    StarterKit.configure({
      paragraph: textAttributes,
      heading: textAttributes,
      link: false,
      // If the text ends with a table or an image, add an empty line, so that the user can continue writing
      // there. The blocks in `notAfter` don't need this line.
      trailingNode: { notAfter: ['heading', 'bulletList', 'orderedList', 'blockquote'] },
    }),
    // Keep only the address of a pasted link, not its CSS classes.
    Link.extend({ addAttributes: () => ({ href: { default: null } }) }).configure({
      autolink: false,
      openOnClick: false,
      defaultProtocol: 'https',
      isAllowedUri: (href) => isAllowedLink(href),
      HTMLAttributes: { class: textClass, target: '_blank', rel: 'noopener noreferrer nofollow' },
    }),
    DescriptionImage.configure({ allowBase64: true }),
    TableKit.configure({
      table: { resizable: true },
      tableRow: { HTMLAttributes: { class: tableRowClass } },
      tableHeader: { HTMLAttributes: { class: tableHeaderClass } },
      tableCell: { HTMLAttributes: { class: tableCellClass } },
    }),
    Placeholder.configure({ placeholder }),
  ]
}
