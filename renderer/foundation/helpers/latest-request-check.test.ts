/*
 * Starts two requests with one check: the first counts as the newest only until the second starts.
 */
import { expect, test } from 'vitest'
import { createLatestRequestCheck } from './latest-request-check'

test('createLatestRequestCheck detects for each request whether a newer request has started', () => {
  const startRequest = createLatestRequestCheck()
  const isFirstNewest = startRequest()
  expect(isFirstNewest()).toBe(true)
  const isSecondNewest = startRequest()
  expect([isFirstNewest(), isSecondNewest()]).toEqual([false, true])
})
