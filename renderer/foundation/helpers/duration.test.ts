/*
 * Checks that zero hours and minutes are left out, seconds always stay, and fractions are cut off.
 */
import { expect, test } from 'vitest'
import { formatDuration } from './duration'

test.each([
  [3725, '1h2m5s'],
  [3600, '1h0s'],
  [60, '1m0s'],
  [59.9, '59s'],
  [0, '0s'],
])('formatDuration converts %d seconds to the text %s', (seconds, text) => {
  expect(formatDuration(seconds)).toBe(text)
})
