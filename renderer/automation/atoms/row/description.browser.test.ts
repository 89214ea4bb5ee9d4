import type { FormItem } from '@/api/console/atoms'
import { expect, test } from 'vitest'
import { toValueItems } from '../../values/value-items'
import { buildAtomDescription } from './description'

const a = (value: FormItem['value'], more: Partial<FormItem> = {}): FormItem => ({ key: 'a', value, ...more })
const b = { key: 'b', value: toValueItems('B') }
const hidden = { dynamics: [], show: false }
const options = [
  { label: 'Yes', value: true },
  { label: 'No', value: false },
]

test.each<[string, string | undefined, FormItem[], string]>([
  ['a value', 'Open @{a:address}', [a(toValueItems('abc'))], 'Open [a=abc]'],
  ['a default', 'Open @{a:http://…} or @{a}', [a(toValueItems(''))], 'Open [a=http://…] or [a=--]'],
  ['brackets around nothing', 'Wait(@{a:null})', [a('""')], 'Wait[a=]'],
  ['brackets around a zero', 'Wait(@{a:null})', [a(0)], 'Wait([a=0])'],
  ['the alternative that is shown', '@{a||b}', [a('A', hidden), b], '[b=B]'],
  ['no alternative that is shown', '@{a||c:none}', [a('A', hidden)], '[a=none]'],
  ['the label of a false', '@{a}', [a(false, { options })], '[a=No]'],
  ['several choices', '@{a}', [a([true, false], { options })], '[a=Yes, No]'],
  ['marks inside a value', '@{a} and @{b}', [a(toValueItems('***@{b}$&')), b], '[a=***@{b}$&] and [b=B]'],
  ['no password', '@{a}', [a('secret', { formType: { type: 'DEFAULTPASSWORD' } })], '[a=••••••]'],
  ['a parameter that is gone', 'Use @{c}.', [], 'Use .'],
  ['the alias without a comment', undefined, [], 'Alias'],
])('shows %s', (_, comment, advanced, expected) => {
  const segments = buildAtomDescription({
    key: 'A.b',
    alias: 'Alias',
    comment,
    inputList: [],
    outputList: [],
    advanced,
  })
  expect(
    segments
      .map((part) => (typeof part === 'string' ? part : `[${part.currentItem.key}=${part.text}]`))
      .join(''),
  ).toBe(expected)
})
