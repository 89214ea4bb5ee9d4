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
 * Returns the editor extensions for everything that a description may contain. `sanitizeDescription` must allow
 * the same elements.
 */
export function createDescriptionExtensions(placeholder: () => string): Extensions {
  return [
    StarterKit.configure({
      paragraph: textAttributes,
      heading: textAttributes,
      link: false,
      // Add an empty line after a table or image at the end, so that the user can go on writing there. The
      // blocks in `notAfter` need no such line.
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
