/*
 * Runs `buildAtomDescription` on one placeholder sentence per case and compares the resulting
 * segments, written as a single string. The cases cover default texts, parentheses, alternative
 * parameters, option labels and masked passwords.
 */
import type { FormItem } from '@/api/console/atoms'
import { expect, test } from 'vitest'
import { toValueItems } from '../../values/value-items'
import { buildAtomDescription } from './description'

const a = (value: FormItem['value'], more: Partial<FormItem> = {}): FormItem => ({ key: 'a', value, ...more })
const b = { key: 'b', value: toValueItems('B') }
/**
 * Makes a parameter invisible in the form, so that `@{a||b}` has to pass over it.
 */
const hidden = { dynamics: [], show: false }
const options = [
  { label: 'Yes', value: true },
  { label: 'No', value: false },
]

// Each row holds the title, the sentence, the parameters and the expected string. For
// `Wait(@{a:null})`, the stored `""` counts as empty and `null` stands for no default text, so the
// parentheses go too. The number 0 becomes the text "0", which isn't empty, so they stay.
test.each<[string, string | undefined, FormItem[], string]>([
  ['the value of a parameter', 'Open @{a:address}', [a(toValueItems('abc'))], 'Open [a=abc]'],
  [
    'a default text if a parameter is empty',
    'Open @{a:http://…} or @{a}',
    [a(toValueItems(''))],
    'Open [a=http://…] or [a=--]',
  ],
  ['no parentheses around an empty parameter', 'Wait(@{a:null})', [a('""')], 'Wait[a=]'],
  ['parentheses around the number 0', 'Wait(@{a:null})', [a(0)], 'Wait([a=0])'],
  ['the visible one of two alternative parameters', '@{a||b}', [a('A', hidden), b], '[b=B]'],
  ['a default text if all alternative parameters are hidden', '@{a||c:none}', [a('A', hidden)], '[a=none]'],
  ['the label of an option with the value false', '@{a}', [a(false, { options })], '[a=No]'],
  ['the labels of all selected options', '@{a}', [a([true, false], { options })], '[a=Yes, No]'],
  [
    'placeholders inside a value, without replacing them',
    '@{a} and @{b}',
    [a(toValueItems('***@{b}$&')), b],
    '[a=***@{b}$&] and [b=B]',
  ],
  [
    'dots instead of a password',
    '@{a}',
    [a('secret', { formType: { type: 'DEFAULTPASSWORD' } })],
    '[a=••••••]',
  ],
  ['nothing for a parameter that does not exist', 'Use @{c}.', [], 'Use .'],
  ['only the name of the action if no description is defined', undefined, [], 'Alias'],
])('the description of an action in the flow contains %s', (_, comment, advanced, expected) => {
  const segments = buildAtomDescription({
    key: 'A.b',
    alias: 'Alias',
    comment,
    inputList: [],
    outputList: [],
    advanced,
  })
  // Values are written as `[key=text]`, which shows where a segment starts and ends: `Wait([a=0])`
  // has its parentheses outside the value.
  expect(
    segments
      .map((part) => (typeof part === 'string' ? part : `[${part.currentItem.key}=${part.text}]`))
      .join(''),
  ).toBe(expected)
})
