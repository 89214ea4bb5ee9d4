import type { LspQuestions } from '@/api/engine/language-service'
import { languages, Range, type CancellationToken, type editor, type IPosition } from 'monaco-editor/editor'
import type { CompletionItem } from 'vscode-languageserver-protocol'
import { toHover, toLspPosition, toRenameEdits, toSignatureHelp, toSuggestion } from './conversions'
import type { LspClient } from './lsp-client'

type Model = editor.ITextModel

/** Providers are the page's, so each looks up who serves the text that it is asked about. */
export const modelClients = new WeakMap<Model, LspClient>()

const origins = new WeakMap<languages.CompletionItem, { model: Model; item: CompletionItem; word: Range }>()

/** Nothing when the service fails: that is told once, by the marker on the first line. */
async function ask<Name extends keyof LspQuestions>(
  model: Model,
  name: Name,
  question: LspQuestions[Name][0],
  token: CancellationToken,
): Promise<Partial<LspQuestions[Name][1]>> {
  const withdrawal = new AbortController()
  const listener = token.onCancellationRequested(() => withdrawal.abort())
  const answer = await modelClients
    .get(model)
    ?.session.ask(name, question, withdrawal.signal)
    .catch(() => undefined)
  listener.dispose()
  return answer ?? {}
}

const placeIn = (model: Model, position: IPosition) => ({
  code: model.getValue(),
  position: toLspPosition(position),
})

export function registerProviders(language: string): void {
  languages.registerHoverProvider(language, {
    async provideHover(model, position, token) {
      const { hover } = await ask(model, 'hover', placeIn(model, position), token)
      return hover && toHover(hover)
    },
  })

  languages.registerSignatureHelpProvider(language, {
    signatureHelpTriggerCharacters: ['(', ','],
    async provideSignatureHelp(model, position, token) {
      const { signatureHelp } = await ask(model, 'signature', placeIn(model, position), token)
      return signatureHelp && { value: toSignatureHelp(signatureHelp), dispose() {} }
    },
  })

  languages.registerCompletionItemProvider(language, {
    triggerCharacters: ['.', '[', '"', "'"],
    async provideCompletionItems(model, position, _, token) {
      const { lineNumber, column } = position
      const word = new Range(lineNumber, model.getWordUntilPosition(position).startColumn, lineNumber, column)
      const { completionList } = await ask(model, 'completion', placeIn(model, position), token)
      const suggestions = (completionList?.items ?? []).map((item) => {
        const suggestion = toSuggestion(item, word)
        origins.set(suggestion, { model, item, word })
        return suggestion
      })
      return { suggestions, incomplete: completionList?.isIncomplete }
    },
    async resolveCompletionItem(suggestion, token) {
      const origin = origins.get(suggestion)
      if (!origin) return undefined
      const { model, item, word } = origin
      const { completionItem } = await ask(model, 'completionresolve', { completionItem: item }, token)
      return completionItem && toSuggestion(completionItem, word)
    },
  })

  languages.registerRenameProvider(language, {
    async provideRenameEdits(model, position, newName, token) {
      const { edits } = await ask(model, 'rename', { ...placeIn(model, position), newName }, token)
      if (!edits) return undefined
      const own = toRenameEdits(edits, model, position)
      return { edits: own.map((textEdit) => ({ resource: model.uri, textEdit, versionId: undefined })) }
    },
  })
}
