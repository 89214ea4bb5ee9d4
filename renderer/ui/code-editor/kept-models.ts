import { editor } from 'monaco-editor/editor'

const MAX_KEPT_MODELS = 20

/**
 * The editor models of the last documents, by document id. A model contains the undo history of its document.
 */
const keptModels = new Map<string, editor.ITextModel>()

/**
 * Replaces the whole text in a way that the user can undo, because the old text may contain unsaved changes.
 */
export function replaceText(model: editor.ITextModel, text: string): void {
  const { CRLF, LF } = editor.EndOfLineSequence
  model.pushStackElement()
  // Change the line endings in a separate undo step. In the same step, undo would restore the text at wrong
  // positions.
  model.pushEOL(text.includes('\r\n') ? CRLF : LF)
  model.pushStackElement()
  model.pushEditOperations(null, [{ range: model.getFullModelRange(), text }], () => null)
  model.pushStackElement()
}

/**
 * Returns the model that was kept for a document, or a new one. If the text of the document has changed in
 * the meantime, the model gets the new text.
 */
export function openModel(code: string, documentId = ''): editor.ITextModel {
  const model = keptModels.get(documentId)
  keptModels.delete(documentId)
  if (!model) return editor.createModel(code, 'python')
  if (model.getValue() !== code) replaceText(model, code)
  return model
}

export function keepOrDisposeModel(model: editor.ITextModel, documentId?: string): void {
  if (!documentId) return model.dispose()
  keptModels.get(documentId)?.dispose()
  keptModels.delete(documentId)
  keptModels.set(documentId, model)
  const [oldest = ''] = keptModels.keys()
  if (keptModels.size <= MAX_KEPT_MODELS) return
  keptModels.get(oldest)?.dispose()
  keptModels.delete(oldest)
}
