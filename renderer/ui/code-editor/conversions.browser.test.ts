/*
 * Checks the conversions from answers of the language server to the types of Monaco, mostly with
 * plain objects. A small Python text in a shared model serves the rename cases, because
 * `findRenameEdits` compares each edit with the text that it would replace. Expected ranges are
 * one higher than the spans in the answers, because the language server counts from 0 and Monaco
 * from 1.
 */
import { editor, languages, MarkerSeverity, Range } from 'monaco-editor/editor'
import { afterAll, expect, test } from 'vitest'
import type { WorkspaceEdit } from 'vscode-languageserver-protocol'
import {
  toMonacoHover,
  toMonacoMarker,
  findRenameEdits,
  toMonacoSignatureHelp,
  toMonacoSuggestion,
} from './conversions'

const span = (line: number, from: number, to: number) => ({
  start: { line, character: from },
  end: { line, character: to },
})

const model = editor.createModel('total = 1\nprint(total)')
afterAll(() => model.dispose())

const editsIn = (uri: string, ...ranges: ReturnType<typeof span>[]) => ({
  textDocument: { uri, version: null },
  edits: ranges.map((range) => ({ range, newText: 'sum' })),
})
const openDocumentEdits = editsIn('open', span(0, 0, 5), span(1, 6, 11))
const renamedRanges = [new Range(1, 1, 1, 6), new Range(2, 7, 2, 12)]

// The cursor is in `total` on the first line. In the third case, the other document also has an
// edit there, but its second edit would replace `print`, so the whole document is rejected. An
// edit that matches `total` but doesn't include the cursor isn't enough either, as the fourth case
// shows.
test.each<[string, WorkspaceEdit, Range[]]>([
  [
    'edits of the open document and a deleted file',
    { documentChanges: [openDocumentEdits, { kind: 'delete', uri: 'old' }] },
    renamedRanges,
  ],
  [
    'edits of two documents',
    { documentChanges: [editsIn('other', span(1, 0, 5)), openDocumentEdits] },
    renamedRanges,
  ],
  [
    'edits of two documents with the variable at the same position',
    { documentChanges: [editsIn('other', span(0, 0, 5), span(1, 0, 5)), openDocumentEdits] },
    renamedRanges,
  ],
  ['only edits of another document', { documentChanges: [editsIn('other', span(1, 6, 11))] }, []],
  ['no field documentChanges', { changes: { open: openDocumentEdits.edits } }, []],
])(
  'if the language server sends %s, findRenameEdits returns only documentChanges of the open document',
  (_, response, ranges) => {
    expect(findRenameEdits(response, model, { lineNumber: 1, column: 3 })).toEqual(
      ranges.map((range) => ({ range, text: 'sum' })),
    )
  },
)

test('toMonacoSuggestion uses the text edit of a suggestion, or its label if the suggestion has no edit', () => {
  const word = new Range(1, 1, 1, 3)
  // Kind 7 has no entry in the table of kinds, so the suggestion gets the fallback `Reference`.
  expect(toMonacoSuggestion({ label: 'Order', kind: 7 }, word)).toMatchObject({
    insertText: 'Order',
    range: word,
    kind: languages.CompletionItemKind.Reference,
  })
  const textEdit = { newText: '"key"', insert: span(0, 2, 3), replace: span(0, 2, 6) }
  expect(toMonacoSuggestion({ label: 'key', textEdit }, word)).toMatchObject({
    insertText: '"key"',
    range: { insert: new Range(1, 3, 1, 4), replace: new Range(1, 3, 1, 7) },
  })
})

// `nulls` has the type `object`, so that TypeScript accepts null in fields whose types don't allow
// it.
test('null fields in a response of the language server are converted like missing fields', () => {
  // Some language servers send null instead of omitting a field.
  const nulls: object = {
    documentation: null,
    detail: null,
    range: null,
    parameters: null,
    documentChanges: null,
  }
  const item = { label: 'Order', data: { path: null }, ...nulls }
  expect(toMonacoSuggestion(item, new Range(1, 1, 1, 3))).toMatchObject({
    documentation: undefined,
    detail: undefined,
  })
  // The item must keep its nulls, because the same object is later sent back to the language
  // server to ask for details.
  expect(item).toMatchObject({ data: { path: null }, documentation: null })
  expect(toMonacoHover({ contents: 'text', ...nulls }).range).toBeUndefined()
  expect(toMonacoSignatureHelp({ signatures: [{ label: 'f()', ...nulls }] }).signatures[0]).toMatchObject({
    parameters: [],
    documentation: undefined,
  })
  expect(findRenameEdits(nulls, model, { lineNumber: 1, column: 3 })).toEqual([])
})

test('toMonacoMarker returns the severity Error if the diagnostic of the language server has no severity', () => {
  expect(
    toMonacoMarker({ range: span(1, 0, 5), message: { kind: 'markdown', value: 'wrong' } }),
  ).toMatchObject({
    startLineNumber: 2,
    endColumn: 6,
    message: 'wrong',
    severity: MarkerSeverity.Error,
  })
})
