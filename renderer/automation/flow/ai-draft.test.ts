/*
 * Checks how the answer of a language model becomes a list of actions, and how the keys of these
 * actions are then sorted into unknown and forbidden ones.
 */
import { expect, test } from 'vitest'
import { checkDraftKeys, getDraftForbiddenKeys, parseAiDraft } from './ai-draft'

const createActions = (length: number) => Array.from({ length }, () => ({ key: 'a' }))

// In the first row, the code block must win over "[1]", because the text from the first "[" to the
// last "]" isn't valid JSON. The rows with 50 and 51 actions mark both sides of the limit.
test.each<[string, unknown, object[] | string]>([
  [
    'the actions from a code block after a text with brackets',
    'See [1]:\n```JSON\n[{"key":" a ","alias":" b ","x":1}]\n```',
    [{ key: 'a', alias: 'b' }],
  ],
  ['the actions from a list within other text', 'Here: [{"key":"a"}] Enjoy.', [{ key: 'a' }]],
  ['the actions from the field "atoms" of an object', '{"atoms":[{"key":"a"}]}', [{ key: 'a' }]],
  ['50 actions', { atoms: createActions(50) }, createActions(50)],
  ['"tooMany" for 51 actions', createActions(51), 'tooMany'],
  ['"notJson" for a text without JSON', 'Sorry', 'notJson'],
  ['"notJson" for an incomplete list', '[{"key":"a"', 'notJson'],
  ['"empty" for an empty list', { atoms: [] }, 'empty'],
  ['"shape" for undefined', undefined, 'shape'],
  ['"shape" for a list of strings', ['a'], 'shape'],
  ['"shape" for an action with a blank key', [{ key: ' ' }], 'shape'],
  ['"shape" for an action with the alias null', [{ key: 'a', alias: null }], 'shape'],
  ['"shape" for an action with a blank alias', [{ key: 'a', alias: ' ' }], 'shape'],
])(
  'parseAiDraft returns the actions in the answer of a language model, or an error code: %s',
  (_name, payload, expected) => {
    // The strict comparison also fails for a field that is present but undefined, so an action
    // without an alias must have no `alias` field at all.
    const result = parseAiDraft(payload)
    expect(result.ok ? result.atoms : result.errorKey).toStrictEqual(expected)
  },
)

test('checkDraftKeys lists each unknown or forbidden action in an AI draft only once', () => {
  // "Code.Try" is forbidden, too, but isn't among the allowed keys, so it counts only as unknown.
  // "Code.Else" passes, because it neither starts nor ends a block.
  const atoms = ['x', 'Code.If', 'Code.Else', 'x', 'Code.Try', 'Code.If'].map((key) => ({ key }))
  expect(checkDraftKeys(atoms, ['Code.If', 'Code.Else'], getDraftForbiddenKeys())).toEqual({
    ok: false,
    unknownKeys: ['x', 'Code.Try'],
    forbiddenKeys: ['Code.If'],
  })
})
