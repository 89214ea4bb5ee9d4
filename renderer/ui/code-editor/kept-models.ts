import { editor } from 'monaco-editor/editor'

const MAX_KEPT_MODELS = 20

/**
 * The editor models of recently closed documents, by document id. Each model contains the undo history, so
 * the user can still undo earlier changes after opening the document again.
 */
const keptModels = new Map<string, editor.ITextModel>()

/** Replaces the whole text, but lets the user undo this, because the old text may contain unsaved changes. */
export function replaceText(model: editor.ITextModel, text: string): void {
  const { CRLF, LF } = editor.EndOfLineSequence
  model.pushStackElement()
  // Change the line endings in a separate undo step. Otherwise, undo would restore the text at wrong
  // positions.
  model.pushEOL(text.includes('\r\n') ? CRLF : LF)
  model.pushStackElement()
  model.pushEditOperations(null, [{ range: model.getFullModelRange(), text }], () => null)
  model.pushStackElement()
}

/**
 * Returns an editor model that contains `code`. If the document was open before, its previous model is used
 * again, so that the user can still undo earlier changes.
 */
export function reuseOrCreateModel(code: string, documentId = ''): editor.ITextModel {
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
