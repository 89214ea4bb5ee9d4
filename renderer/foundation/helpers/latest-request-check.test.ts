import { expect, test } from 'vitest'
import { createLatestRequestCheck } from './latest-request-check'

test('only the newest question counts', () => {
  const ask = createLatestRequestCheck()
  const isFirstNewest = ask()
  expect(isFirstNewest()).toBe(true)
  const isSecondNewest = ask()
  expect([isFirstNewest(), isSecondNewest()]).toEqual([false, true])
})
