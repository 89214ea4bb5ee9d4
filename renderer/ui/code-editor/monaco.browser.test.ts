/*
 * Checks that the Python rules are active as soon as an editor is created.
 */
import { expect, test } from 'vitest'
import { editor, editorOptions } from './monaco'

test('if the user presses Enter after `def main():`, the code editor indents the new line by four spaces', () => {
  const model = editor.createModel('def main():', 'python')
  const shown = editor.create(document.createElement('div'), { ...editorOptions, model })
  // Puts the cursor behind the colon: the line has 11 characters, so its maximum column is 12.
  shown.setPosition({ lineNumber: 1, column: model.getLineMaxColumn(1) })
  shown.trigger('keyboard', 'type', { text: '\n' })
  expect(model.getLinesContent()).toEqual(['def main():', '    '])
  shown.dispose()
})
