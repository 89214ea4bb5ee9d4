import { useEditor, type Content, type Editor, type EditorOptions } from '@tiptap/vue-3'
import { watch } from 'vue'

interface Binding<Value extends Content> {
  value: () => Value
  /** Returns the editor's document in the form of `value`, with `getHTML` or `getJSON`. */
  read: (editor: Pick<Editor, 'getHTML' | 'getJSON'>) => Value
  /** Called with the new value after each change in the editor. */
  change: (value: Value) => void
}

/** Creates an editor that displays `value` and reports the user's changes to `change`. */
export function useBoundEditor<Value extends Content>(
  { value, read, change }: Binding<Value>,
  options: Partial<EditorOptions>,
) {
  const editor = useEditor({
    ...options,
    content: value(),
    onUpdate({ editor, transaction }) {
      // Ignore updates that don't come from the user: after a click, the editor may add an empty line below a
      // table by itself.
      if (transaction.docChanged) change(read(editor))
    },
  })

  watch(value, (next) => {
    if (!editor.value || JSON.stringify(next) === JSON.stringify(read(editor.value))) return
    // Undo must reverse only the user's changes, not the loading of a value.
    editor.value.chain().setMeta('addToHistory', false).setContent(next, { emitUpdate: false }).run()
  })

  return editor
}
