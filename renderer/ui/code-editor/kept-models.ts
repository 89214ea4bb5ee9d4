import { editor } from 'monaco-editor/editor'

const MOST_KEPT = 20

/** Of the documents that were shown last: undo goes with the model. */
const kept = new Map<string, editor.ITextModel>()

/** One undo step: it may take the place of something that was typed. */
export function replaceText(model: editor.ITextModel, text: string): void {
  const { CRLF, LF } = editor.EndOfLineSequence
  model.pushStackElement()
  // In the same step, it would shift the places at which undo changes the text.
  model.pushEOL(text.includes('\r\n') ? CRLF : LF)
  model.pushStackElement()
  model.pushEditOperations(null, [{ range: model.getFullModelRange(), text }], () => null)
  model.pushStackElement()
}

/** The document's former model. Its text may have been replaced while it was out of sight. */
export function takeModel(code: string, documentId = ''): editor.ITextModel {
  const model = kept.get(documentId)
  kept.delete(documentId)
  if (!model) return editor.createModel(code, 'python')
  if (model.getValue() !== code) replaceText(model, code)
  return model
}

export function leaveModel(model: editor.ITextModel, documentId?: string): void {
  if (!documentId) return model.dispose()
  kept.get(documentId)?.dispose()
  kept.delete(documentId)
  kept.set(documentId, model)
  const [oldest = ''] = kept.keys()
  if (kept.size <= MOST_KEPT) return
  kept.get(oldest)?.dispose()
  kept.delete(oldest)
}
