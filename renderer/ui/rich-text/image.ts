import { Image } from '@tiptap/extension-image'
import { NodeSelection, Plugin, TextSelection } from '@tiptap/pm/state'

/**
 * Moves the cursor behind an image that was just inserted. Otherwise, the image would stay selected, and the
 * next typed character would replace it.
 */
const moveCursorBehindImages = () =>
  new Plugin({
    view: () => ({
      update({ state, dispatch }, before) {
        const { selection, schema, tr, doc } = state
        if (doc === before.doc || !(selection instanceof NodeSelection)) return
        if (selection.node.type.name !== Image.name) return
        const { to, $to } = selection
        if (!$to.nodeAfter?.isTextblock) tr.insert(to, schema.node('paragraph'))
        // Move the cursor in a separate transaction. Otherwise, the browser would continue writing at the old
        // position.
        dispatch(tr.setSelection(TextSelection.create(tr.doc, to + 1)))
      },
    }),
  })

export const DescriptionImage = Image.extend({
  addProseMirrorPlugins: () => [moveCursorBehindImages()],
})
