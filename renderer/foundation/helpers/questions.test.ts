/*
 * Asks two questions in a row and checks that the second one outdates the first.
 */
import { expect, test } from 'vitest'
import { createQuestions } from './questions'

test('only the newest question counts', () => {
  const ask = createQuestions()
  const isFirstNewest = ask()
  expect(isFirstNewest()).toBe(true)
  const isSecondNewest = ask()
  expect([isFirstNewest(), isSecondNewest()]).toEqual([false, true])
})
