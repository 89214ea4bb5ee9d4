import { expect, test } from 'vitest'
import { withExactNumbers } from './exact-numbers'

const number = '1234567890123456789'

test.each([' ', ', ', ': 1', '\\n'])('a text that repeats "%s" a million times holds nothing up', (part) => {
  const text = `"${part.repeat(1_000_000)}"`
  expect(withExactNumbers(`{"text":${text},"id": ${number} }`)).toBe(`{"text":${text},"id": "${number}" }`)
})
