import type { Editor } from '@tiptap/vue-3'

/** Replaces the selected text with a link. Returns false if the address isn't allowed. */
export function insertLink(editor: Editor, text: string, href: string): boolean {
  if (!editor.can().setLink({ href })) return false
  return editor
    .chain()
    .focus()
    .command(({ tr, commands }) => {
      tr.insertText(text)
      const { to } = tr.selection
      return commands.setTextSelection({ from: to - text.length, to })
    })
    .setLink({ href })
    .command(({ tr, commands }) => commands.setTextSelection(tr.selection.to))
    .run()
}

/**
 * Returns the initial values of the link form: the selected text and the address of its link, if it has one.
 */
export function linkAtSelection(editor: Editor): { text: string; url: string } {
  const { doc, selection } = editor.state
  return {
    text: doc.textBetween(selection.from, selection.to, ' '),
    url: String(editor.getAttributes('link').href ?? ''),
  }
}
