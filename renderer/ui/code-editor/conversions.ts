import {
  languages,
  MarkerSeverity,
  Range,
  type editor,
  type IPosition,
  type IRange,
} from 'monaco-editor/editor'
import type * as Lsp from 'vscode-languageserver-protocol'

/** The service counts lines and columns from 0, the editor from 1. */
export const toLspPosition = ({ lineNumber, column }: IPosition): Lsp.Position => ({
  line: lineNumber - 1,
  character: column - 1,
})

const toRange = ({ start, end }: Lsp.Range) =>
  new Range(start.line + 1, start.character + 1, end.line + 1, end.character + 1)

const textOf = (content: string | { value: string }) =>
  typeof content === 'string' ? content : content.value

const severities: Partial<Record<number, MarkerSeverity>> = {
  2: MarkerSeverity.Warning,
  3: MarkerSeverity.Info,
  4: MarkerSeverity.Hint,
}

export const toMarker = ({ range, severity = 1, message, tags }: Lsp.Diagnostic): editor.IMarkerData => ({
  ...toRange(range),
  severity: severities[severity] ?? MarkerSeverity.Error,
  message: textOf(message),
  tags,
})

export const toHover = ({ contents, range }: Lsp.Hover): languages.Hover => ({
  contents: [contents].flat().map((content) => ({ value: textOf(content) })),
  range: range && toRange(range),
})

export const toSignatureHelp = (help: Lsp.SignatureHelp): languages.SignatureHelp => ({
  signatures: help.signatures.map(({ label, documentation, parameters = [], activeParameter }) => ({
    label,
    documentation,
    parameters,
    activeParameter: activeParameter ?? undefined,
  })),
  activeSignature: help.activeSignature ?? 0,
  activeParameter: help.activeParameter ?? -1,
})

const Kind = languages.CompletionItemKind
const kinds: Partial<Record<number, languages.CompletionItemKind>> = {
  3: Kind.Function,
  5: Kind.Field,
  6: Kind.Variable,
  14: Kind.Keyword,
  21: Kind.Constant,
}

function rangeOfEdit(edit: Lsp.TextEdit | Lsp.InsertReplaceEdit): languages.CompletionItem['range'] {
  return 'range' in edit
    ? toRange(edit.range)
    : { insert: toRange(edit.insert), replace: toRange(edit.replace) }
}

/** An item without an edit of its own takes the place of the word that is being typed. */
export function toSuggestion(item: Lsp.CompletionItem, typedWord: IRange): languages.CompletionItem {
  const { label, tags, detail, documentation, sortText, filterText, preselect, textEdit } = item
  return {
    label,
    tags,
    detail,
    documentation,
    sortText,
    filterText,
    preselect,
    kind: kinds[item.kind ?? 0] ?? Kind.Reference,
    insertText: textEdit?.newText ?? label,
    range: textEdit ? rangeOfEdit(textEdit) : typedWord,
    additionalTextEdits: item.additionalTextEdits?.map(({ range, newText }) => ({
      range: toRange(range),
      text: newText,
    })),
  }
}

function editsByDocument({ documentChanges = [] }: Lsp.WorkspaceEdit): languages.TextEdit[][] {
  const changes = documentChanges.filter((change) => 'edits' in change)
  return [...new Set(changes.map(({ textDocument }) => textDocument.uri))].map((uri) =>
    changes
      .filter(({ textDocument }) => textDocument.uri === uri)
      .flatMap(({ edits }) => edits)
      .map((edit) => ({
        range: toRange(edit.range),
        text: 'newText' in edit ? edit.newText : edit.snippet.value,
      })),
  )
}

/**
 * The service never says what it calls the open text. Its edits are those that reach the name under the cursor
 * and, laid over the open text, cover nothing but that name.
 */
export function toRenameEdits(
  answer: Lsp.WorkspaceEdit,
  model: editor.ITextModel,
  position: IPosition,
): languages.TextEdit[] {
  const name = model.getWordAtPosition(position)?.word
  const fitsOpenText = (edits: languages.TextEdit[]) =>
    edits.some(({ range }) => Range.containsPosition(range, position)) &&
    edits.every(({ range }) => model.getValueInRange(range) === name)
  return editsByDocument(answer).find(fitsOpenText) ?? []
}
