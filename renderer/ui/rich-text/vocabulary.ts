import { Link } from '@tiptap/extension-link'
import { TableKit } from '@tiptap/extension-table'
import { Placeholder } from '@tiptap/extensions/placeholder'
import { StarterKit } from '@tiptap/starter-kit'
import type { Extensions } from '@tiptap/vue-3'
import { DescriptionImage } from './image'
import { tableCellClass, tableHeaderClass, tableRowClass, textClass } from './kit-classes'
import { isAllowedLink } from './link-address'

const textAttributes = { HTMLAttributes: { class: textClass } }

/** What a description may hold. `cleanDescription` lets the same through. */
export function descriptionExtensions(placeholder: () => string): Extensions {
  return [
    StarterKit.configure({
      paragraph: textAttributes,
      heading: textAttributes,
      link: false,
      // Below a table or an image there must be a line to go on writing in.
      trailingNode: { notAfter: ['heading', 'bulletList', 'orderedList', 'blockquote'] },
    }),
    // The address alone: pasted links don't bring classes of their own.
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
