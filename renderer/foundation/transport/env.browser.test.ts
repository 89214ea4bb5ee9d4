import { expect, test } from 'vitest'
import { isBase64Image } from '../helpers/data-urls'
import { getUrlParam } from './env'

test.each([
  ['b', '?u=x?b=1', '1'],
  ['code', '/boot.html?a=1&CODE=%E4%B8%AD#end', '中'],
  ['a.b', '?axb=1&a.b=2', '2'],
  ['b', '?ab=1', ''],
])('%s of %s is "%s"', (name, url, value) => {
  expect(getUrlParam(name, url)).toBe(value)
})

test('a missing picture is no picture of its own data', () => {
  expect(isBase64Image(undefined)).toBe(false)
})
