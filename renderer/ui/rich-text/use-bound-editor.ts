import { useEditor, type Content, type Editor, type EditorOptions } from '@tiptap/vue-3'
import { watch } from 'vue'

interface Binding<Value extends Content> {
  value: () => Value
  /** Gives the editor's document in the form of the value: `getHTML` or `getJSON`. */
  read: (editor: Pick<Editor, 'getHTML' | 'getJSON'>) => Value
  /** Takes the value after every change that is made in the editor. */
  change: (value: Value) => void
}

/** An editor whose document and a value follow each other. */
export function useBoundEditor<Value extends Content>(
  { value, read, change }: Binding<Value>,
  options: Partial<EditorOptions>,
) {
  const editor = useEditor({
    ...options,
    content: value(),
    onUpdate({ editor, transaction }) {
      // Not for what the editor adds by itself after a mere click, such as the line below a table.
      if (transaction.docChanged) change(read(editor))
    },
  })

  watch(value, (next) => {
    if (!editor.value || JSON.stringify(next) === JSON.stringify(read(editor.value))) return
    // Undo takes back what the user did, not what was loaded.
    editor.value.chain().setMeta('addToHistory', false).setContent(next, { emitUpdate: false }).run()
  })

  return editor
}
