import { expect, test } from 'vitest'
import { checkDraftKeys, getDraftForbiddenKeys, parseAiDraft } from './ai-draft'

const many = (length: number) => Array.from({ length }, () => ({ key: 'a' }))

test.each<[string, unknown, object[] | string]>([
  [
    'a fence after [prose]',
    'See [1]:\n```JSON\n[{"key":" a ","alias":" b ","x":1}]\n```',
    [{ key: 'a', alias: 'b' }],
  ],
  ['a list in prose', 'Here: [{"key":"a"}] Enjoy.', [{ key: 'a' }]],
  ['an object', '{"atoms":[{"key":"a"}]}', [{ key: 'a' }]],
  ['fifty atoms', { atoms: many(50) }, many(50)],
  ['one more', many(51), 'tooMany'],
  ['prose', 'Sorry', 'notJson'],
  ['a list that breaks off', '[{"key":"a"', 'notJson'],
  ['no atoms', { atoms: [] }, 'empty'],
  ['nothing', undefined, 'shape'],
  ['plain texts', ['a'], 'shape'],
  ['a blank key', [{ key: ' ' }], 'shape'],
  ['a null alias', [{ key: 'a', alias: null }], 'shape'],
  ['a blank alias', [{ key: 'a', alias: ' ' }], 'shape'],
])('parsing %s', (_name, payload, expected) => {
  const result = parseAiDraft(payload)
  expect(result.ok ? result.atoms : result.errorKey).toStrictEqual(expected)
})

test('names each unknown key and each block once; a middle marker passes', () => {
  const atoms = ['x', 'Code.If', 'Code.Else', 'x', 'Code.Try', 'Code.If'].map((key) => ({ key }))
  expect(checkDraftKeys(atoms, ['Code.If', 'Code.Else'], getDraftForbiddenKeys())).toEqual({
    ok: false,
    unknownKeys: ['x', 'Code.Try'],
    forbiddenKeys: ['Code.If'],
  })
})
