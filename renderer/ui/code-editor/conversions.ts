import {
  languages,
  MarkerSeverity,
  Range,
  type editor,
  type IPosition,
  type IRange,
} from 'monaco-editor/editor'
import { removeNullFields } from '@/foundation/helpers/remove-null-fields'
import type * as Lsp from 'vscode-languageserver-protocol'

/**
 * Returns a copy of an answer of the language server, without fields that are null, because Monaco can't
 * handle null. The original must stay unchanged, because parts of it are sent back to the language server.
 */
const withoutNulls = <Answer>(answer: Answer) => removeNullFields(structuredClone(answer))

/** The language server counts lines and columns from 0, and the code editor Monaco from 1. */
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

export const toMonacoMarker = ({
  range,
  severity = 1,
  message,
  tags,
}: Lsp.Diagnostic): editor.IMarkerData => ({
  ...toRange(range),
  severity: severities[severity] ?? MarkerSeverity.Error,
  message: textOf(message),
  tags,
})

export function toMonacoHover(hover: Lsp.Hover): languages.Hover {
  const { contents, range } = withoutNulls(hover)
  return {
    contents: [contents].flat().map((content) => ({ value: textOf(content) })),
    range: range && toRange(range),
  }
}

export function toMonacoSignatureHelp(help: Lsp.SignatureHelp): languages.SignatureHelp {
  const { signatures, activeSignature = 0, activeParameter } = withoutNulls(help)
  return {
    signatures: signatures.map((signature) => ({
      label: signature.label,
      documentation: signature.documentation,
      parameters: signature.parameters ?? [],
      activeParameter: signature.activeParameter ?? undefined,
    })),
    activeSignature,
    activeParameter: activeParameter ?? -1,
  }
}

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

/**
 * Converts a suggestion of the language server to the format of Monaco, the code editor. If the suggestion
 * doesn't say which text it replaces, it replaces the word that the user is typing.
 */
export function toMonacoSuggestion(
  completionItem: Lsp.CompletionItem,
  typedWord: IRange,
): languages.CompletionItem {
  const item = withoutNulls(completionItem)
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
 * Returns the edits that rename the variable under the cursor in the open document. The language server
 * returns edits for several documents, but doesn't say which document is open. So this function searches for
 * edits that include the cursor position and replace only the name of the variable.
 */
export function findRenameEdits(
  renameResult: Lsp.WorkspaceEdit,
  model: editor.ITextModel,
  position: IPosition,
): languages.TextEdit[] {
  const name = model.getWordAtPosition(position)?.word
  const fitsOpenText = (edits: languages.TextEdit[]) =>
    edits.some(({ range }) => Range.containsPosition(range, position)) &&
    edits.every(({ range }) => model.getValueInRange(range) === name)
  return editsByDocument(withoutNulls(renameResult)).find(fitsOpenText) ?? []
}
