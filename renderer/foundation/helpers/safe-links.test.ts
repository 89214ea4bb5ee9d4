/*
 * Checks which links become absolute addresses and which are refused with undefined.
 */
import { expect, test, vi } from 'vitest'
import { toSafeWebAddress } from './safe-links'

// Answers 4711 for every stored key, the same port as in the base address below.
vi.stubGlobal('window', { localStorage: { getItem: () => '4711' } })

test.each([
  ['/api/resource/file/download?fileId=1', 'http://localhost:4711/api/resource/file/download?fileId=1'],
  ['https://example.com/a.txt', 'https://example.com/a.txt'],
  ['/api/robot/market-resource/delete-app?appId=1', undefined],
  ['//127.1:4711/api/robot/market-resource/delete-app?appId=1', undefined],
  [' JavaScript:alert(1)', undefined],
  ['file:///C:/Windows/system32/calc.exe', undefined],
  ['http://', undefined],
  ['', undefined],
])('for the link "%s", toSafeWebAddress returns %s', (link, address) => {
  expect(toSafeWebAddress(link, 'http://localhost:4711/api')).toBe(address)
})
