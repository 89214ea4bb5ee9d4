// Sets up Monaco, the code editor, with Python as its only language, and only with the features that this
// client needs.
import { editor, languages } from 'monaco-editor/editor'
import 'monaco-editor/editor/browser/coreCommands'
import 'monaco-editor/editor/contrib/suggest/browser/suggestController'
import EditorWorker from 'monaco-editor/editor/editor.worker?worker'
import 'monaco-editor/features/bracketMatching/register'
import 'monaco-editor/features/clipboard/register'
import 'monaco-editor/features/codeEditor/register'
import 'monaco-editor/features/codicon/register'
import 'monaco-editor/features/comment/register'
import 'monaco-editor/features/contextmenu/register'
import 'monaco-editor/features/dnd/register'
import 'monaco-editor/features/find/register'
import 'monaco-editor/features/folding/register'
import 'monaco-editor/features/hover/register'
import 'monaco-editor/features/indentation/register'
import 'monaco-editor/features/linesOperations/register'
import 'monaco-editor/features/multicursor/register'
import 'monaco-editor/features/parameterHints/register'
import 'monaco-editor/features/rename/register'
import 'monaco-editor/features/snippet/register'
import 'monaco-editor/features/wordOperations/register'
import * as python from 'monaco-editor/languages/definitions/python/python'
import { registerCodeAssistance } from './providers'

export { toMonacoMarker } from './conversions'
export { keepOrDisposeModel, replaceText, reuseOrCreateModel } from './kept-models'
export { modelClients } from './providers'
export { editor }

self.MonacoEnvironment = { getWorker: () => new EditorWorker() }

// Register Python now, before an editor opens. Otherwise, Monaco would load the rules for Python later, and
// wouldn't indent the first lines that the user types.
languages.register({ id: 'python' })
languages.setLanguageConfiguration('python', python.conf)
languages.setMonarchTokensProvider('python', python.language)
registerCodeAssistance('python')

export const editorOptions: editor.IStandaloneEditorConstructionOptions = {
  // Make the code editor Monaco use an ordinary text field for the keyboard input. Otherwise, the keyboard
  // shortcuts of the page, which are disabled in text fields, would disturb the user while typing.
  editContext: false,
  selectOnLineNumbers: true,
  minimap: { enabled: false },
  overviewRulerLanes: 0,
  fixedOverflowWidgets: true,
  tabCompletion: 'on',
  scrollBeyondLastLine: true,
  scrollBeyondLastColumn: 10,
  autoClosingOvertype: 'always',
  autoSurround: 'quotes',
  autoIndent: 'full',
  showUnused: true,
  wordBasedSuggestions: 'currentDocument',
  renderWhitespace: 'none',
  guides: { indentation: false },
  renderLineHighlight: 'none',
  padding: { top: 8, bottom: 8 },
  scrollbar: { verticalScrollbarSize: 6, horizontalScrollbarSize: 6 },
  automaticLayout: true,
  formatOnPaste: true,
  formatOnType: true,
}
