/*
 * Checks that relative links are resolved against the base, and that other protocols and
 * incomplete links give undefined.
 */
import { expect, test } from 'vitest'
import { webAddress } from './web-address'

// The base has no slash at its end, so "api/resource/file" replaces its "api" instead of following
// it.
test.each([
  ['api/resource/file?id=1', 'http://localhost:1/api/resource/file?id=1'],
  ['/files/a.txt', 'http://localhost:1/files/a.txt'],
  ['https://example.com/a.txt', 'https://example.com/a.txt'],
  [' JavaScript:alert(1)', undefined],
  ['file:///C:/Windows/system32/calc.exe', undefined],
  ['http://', undefined],
  ['', undefined],
])('leads from "%s" to %s', (link, address) => {
  expect(webAddress(link, 'http://localhost:1/api')).toBe(address)
})
