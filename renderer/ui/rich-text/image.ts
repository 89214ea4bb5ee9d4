import { Image } from '@tiptap/extension-image'
import { NodeSelection, Plugin, TextSelection } from '@tiptap/pm/state'

/**
 * Moves the cursor behind a new image. Otherwise, the image would stay selected, and the next input would
 * replace it. The cursor moves in a separate transaction, because the browser would otherwise go on writing
 * at the old position.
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
        dispatch(tr.setSelection(TextSelection.create(tr.doc, to + 1)))
      },
    }),
  })

export const DescriptionImage = Image.extend({
  addProseMirrorPlugins: () => [moveCursorBehindImages()],
})
