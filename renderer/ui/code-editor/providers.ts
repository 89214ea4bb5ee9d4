/*
 * Connects Monaco's hover, parameter help, completion and rename with the language server. Each
 * provider finds the client of the model in `modelClients`, sends the current code through the
 * client's session, and converts the answer with the functions in `conversions`. A model must
 * therefore be entered in `modelClients` before its providers can return anything. Suggestions
 * also leave an entry in `origins`, which is needed when Monaco later asks for their details.
 */
import type { LspRequests } from '@/api/engine/language-service'
import { languages, Range, type CancellationToken, type editor, type IPosition } from 'monaco-editor/editor'
import type { CompletionItem } from 'vscode-languageserver-protocol'
import {
  toMonacoHover,
  toLspPosition,
  findRenameEdits,
  toMonacoSignatureHelp,
  toMonacoSuggestion,
} from './conversions'
import type { LspClient } from './lsp-client'

type Model = editor.ITextModel

/**
 * Maps each editor model to the client that sends its code to the language server. Monaco uses the same
 * providers for all editors of a page, so each provider has to look up the client here.
 */
export const modelClients = new WeakMap<Model, LspClient>()

/**
 * Remembers for each suggestion the original item, which the language server needs for sending
 * details, and the model and typed word, which Monaco doesn't pass along then. As a WeakMap, it
 * doesn't keep old suggestions in memory.
 */
const origins = new WeakMap<languages.CompletionItem, { model: Model; item: CompletionItem; word: Range }>()

/**
 * Asks the language server about the code in an editor model. If the request fails, returns an empty object
 * without an error message: the user already sees an error marker in the first line.
 */
async function sendRequest<Name extends keyof LspRequests>(
  model: Model,
  name: Name,
  question: LspRequests[Name][0],
  token: CancellationToken,
): Promise<Partial<LspRequests[Name][1]>> {
  const cancellation = new AbortController()
  // Monaco cancels with its own token, but the session expects an AbortSignal, so one is
  // translated to the other. This also stops the waiting between repeated attempts.
  const listener = token.onCancellationRequested(() => cancellation.abort())
  // For a model without a client, the whole chain yields undefined, and the result is an empty
  // object, as after a failure.
  const answer = await modelClients
    .get(model)
    ?.session.ask(name, question, cancellation.signal)
    .catch(() => undefined)
  listener.dispose()
  return answer ?? {}
}

const createPositionRequest = (model: Model, position: IPosition) => ({
  code: model.getValue(),
  position: toLspPosition(position),
})

export function registerCodeAssistance(language: string): void {
  languages.registerHoverProvider(language, {
    async provideHover(model, position, token) {
      const { hover } = await sendRequest(model, 'hover', createPositionRequest(model, position), token)
      return hover && toMonacoHover(hover)
    },
  })

  languages.registerSignatureHelpProvider(language, {
    signatureHelpTriggerCharacters: ['(', ','],
    async provideSignatureHelp(model, position, token) {
      const { signatureHelp } = await sendRequest(
        model,
        'signature',
        createPositionRequest(model, position),
        token,
      )
      return signatureHelp && { value: toMonacoSignatureHelp(signatureHelp), dispose() {} }
    },
  })

  languages.registerCompletionItemProvider(language, {
    triggerCharacters: ['.', '[', '"', "'"],
    async provideCompletionItems(model, position, _, token) {
      const { lineNumber, column } = position
      // The part of the word before the cursor. For `robot.mo` with the cursor at the end, this is
      // columns 7 to 9, so a suggestion replaces `mo` but not `robot.`.
      const word = new Range(lineNumber, model.getWordUntilPosition(position).startColumn, lineNumber, column)
      const { completionList } = await sendRequest(
        model,
        'completion',
        createPositionRequest(model, position),
        token,
      )
      const suggestions = (completionList?.items ?? []).map((item) => {
        const suggestion = toMonacoSuggestion(item, word)
        origins.set(suggestion, { model, item, word })
        return suggestion
      })
      return { suggestions, incomplete: completionList?.isIncomplete }
    },
    async resolveCompletionItem(suggestion, token) {
      const origin = origins.get(suggestion)
      if (!origin) return undefined
      const { model, item, word } = origin
      const { completionItem } = await sendRequest(
        model,
        'completionresolve',
        { completionItem: item },
        token,
      )
      // The detailed item is converted from scratch, so it needs the same `word` as the first time
      // in case it has no text edit.
      return completionItem && toMonacoSuggestion(completionItem, word)
    },
  })

  languages.registerRenameProvider(language, {
    async provideRenameEdits(model, position, newName, token) {
      const { edits } = await sendRequest(
        model,
        'rename',
        { ...createPositionRequest(model, position), newName },
        token,
      )
      if (!edits) return undefined
      // The answer may also contain edits for other documents, but only those that fit this model
      // are applied. If none fit, the list is empty and nothing is renamed.
      const own = findRenameEdits(edits, model, position)
      return { edits: own.map((textEdit) => ({ resource: model.uri, textEdit, versionId: undefined })) }
    },
  })
}
