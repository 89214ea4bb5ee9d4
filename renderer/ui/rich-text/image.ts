import { Image } from '@tiptap/extension-image'
import { NodeSelection, Plugin, TextSelection } from '@tiptap/pm/state'

/**
 * An image that has come would stay selected, and what the user types or inserts next would take its place. Not in
 * the transaction that brings it: the browser would go on writing where the cursor was before.
 */
const writeOnBehindImages = () =>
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
  addProseMirrorPlugins: () => [writeOnBehindImages()],
})
