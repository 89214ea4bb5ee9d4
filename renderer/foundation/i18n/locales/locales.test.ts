/*
 * Flattens the nested English and Chinese texts to lists of dotted paths, so that both files can
 * be compared entry by entry and a failure shows the path concerned.
 */
import { expect, test } from 'vitest'
import enUS from './en-US.json'
import zhCN from './zh-CN.json'

interface Texts {
  [key: string]: string | Texts
}

/**
 * `{ a: { b: 'x' } }` becomes `[['a.b', 'x']]`; `parent` already ends with a dot.
 */
function textsByPath(texts: Texts, parent = ''): [path: string, text: string][] {
  return Object.entries(texts).flatMap(([key, text]) =>
    typeof text === 'string' ? [[parent + key, text]] : textsByPath(text, `${parent}${key}.`),
  )
}

const english = textsByPath(enUS)
const chinese = textsByPath(zhCN)

/**
 * Sets ignore the order and repetition of parameters within a text, but the paths themselves must
 * come in the same order in both files.
 */
const parametersByPath = (texts: typeof english) =>
  texts.map(([path, text]) => [
    path,
    new Set(Array.from(text.matchAll(/{{(.*?)}}/g), ([, name]) => name?.trim())),
  ])

test('the Chinese and English language files contain the same keys and parameters', () => {
  expect(parametersByPath(english)).toEqual(parametersByPath(chinese))
})

test('the language files contain no empty texts', () => {
  expect([...english, ...chinese].filter(([, text]) => !text.trim())).toEqual([])
})
