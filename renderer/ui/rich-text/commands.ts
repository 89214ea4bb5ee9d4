import type { Editor } from '@tiptap/vue-3'

/** Puts a link in place of the selection; false when its address isn't allowed. */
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

/** The text and the address that the link form starts with. */
export function linkAtSelection(editor: Editor): { text: string; url: string } {
  const { doc, selection } = editor.state
  return {
    text: doc.textBetween(selection.from, selection.to, ' '),
    url: String(editor.getAttributes('link').href ?? ''),
  }
}
