/*
 * Checks the conversions between the document format of the question field and plain text, in both
 * directions. The three elements at the top serve as the known elements, among which names in a
 * text are looked up.
 */
import { expect, test } from 'vitest'
import {
  descriptionNode,
  createPromptDocument,
  elementNode,
  createElementRef,
  newPromptToDocument,
  parseElementPrompt,
  promptTextToDocument,
  textNode,
} from './prompt-document'

const send = createElementRef({ name: 'Send', elementId: '1' })
const [first, second] = [
  createElementRef({ name: 'A', xpath: '//a' }),
  createElementRef({ name: 'B', xpath: '//b' }),
]

test('if a question contains an element twice, parseElementPrompt returns this element only once', () => {
  const prompt = createPromptDocument(
    [textNode(' at '), elementNode(send)],
    [descriptionNode('click'), elementNode(send), elementNode(first), elementNode(second)],
  )
  // `send` occurs twice and keeps its first place. `first` and `second` have no `elementId`, so
  // their `xpath` must tell them apart; compared by the empty id, they would merge into one.
  // Paragraphs are joined without a separator.
  expect(parseElementPrompt(prompt)).toEqual({
    user: 'at `Send`click`Send``A``B`',
    elements: [send, first, second],
  })
})

test.each([
  ['\n\none\n\n\ntwo', [[textNode('one')], [], [textNode('two')]]],
  ['`Other` and `Send`', [[textNode('`Other` and '), elementNode(send)]]],
  [' ', [[]]],
])(
  'promptTextToDocument converts the text %j to the document format of the question editor',
  (text, paragraphs) => {
    expect(promptTextToDocument(text, [send])).toEqual(createPromptDocument(...paragraphs))
  },
)

test.each([
  [
    'Here:\n```new_prompt\n`{Send:9}` `[how]`\n```',
    [elementNode(send), textNode(' '), descriptionNode('how')],
  ],
  [
    '`{New}``{Old:7}`',
    [
      elementNode(createElementRef({ name: 'New' })),
      elementNode(createElementRef({ name: 'Old', elementId: '7' })),
    ],
  ],
  ['`Send` `[]`', [textNode('`Send` `[]`')]],
])(
  "newPromptToDocument converts a question improved by the language model to the editor's format: %j",
  (answer, nodes) => {
    // A known name wins over the id in the answer: `{Send:9}` becomes the known element with id 1.
    // `Old` is unknown and keeps its id 7.
    expect(newPromptToDocument(answer, [send])).toEqual(createPromptDocument(nodes))
  },
)
