/*
 * Checks how `splitAnswer` treats plain, unfinished, blank and complete code blocks.
 */
import { expect, test } from 'vitest'
import { splitAnswer } from './split-answer'

// A closed but blank block still counts as open. Without a `smart_code` block, the text keeps its
// outer spaces.
test.each([
  [' plain ```python\nx\n``` ', { text: ' plain ```python\nx\n``` ', code: '', isOpen: false }],
  ['Here\n```smart_code\nx = 1', { text: 'Here', code: '', isOpen: true }],
  ['Here\n```smart_code\n\n```', { text: 'Here', code: '', isOpen: true }],
  ['A\n```smart_code \r\n x = 1\n```B', { text: 'A\nB', code: 'x = 1', isOpen: false }],
])("splitAnswer splits the language model's answer %j into text and code", (answer, parts) =>
  expect(splitAnswer(answer)).toEqual(parts),
)
