import { useEditor, type Content, type Editor, type EditorOptions } from '@tiptap/vue-3'
import { watch } from 'vue'

interface Binding<Value extends Content> {
  value: () => Value
  /** Returns the text of the editor in the same format as `value`, which is either HTML or JSON. */
  read: (editor: Pick<Editor, 'getHTML' | 'getJSON'>) => Value
  /** Called with the new text after each change by the user. */
  change: (value: Value) => void
}

/** Creates a text editor that displays `value` and reports the user's changes to `change`. */
export function useBoundEditor<Value extends Content>(
  { value, read, change }: Binding<Value>,
  options: Partial<EditorOptions>,
) {
  const editor = useEditor({
    ...options,
    content: value(),
    onUpdate({ editor, transaction }) {
      // `transaction` contains only what the user has changed, and not what the editor has added by itself,
      // such as an empty line below a table after a click. Don't report such additions.
      if (transaction.docChanged) change(read(editor))
    },
  })

  watch(value, (next) => {
    if (!editor.value || JSON.stringify(next) === JSON.stringify(read(editor.value))) return
    // Keep this change out of the undo history. The user should be able to undo typing, but not the loading
    // of another text.
    editor.value.chain().setMeta('addToHistory', false).setContent(next, { emitUpdate: false }).run()
  })

  return editor
}
