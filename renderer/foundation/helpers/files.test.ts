/*
 * Checks how a file name is split at its last dot, and how a data URL becomes a File.
 */
import { expect, test } from 'vitest'
import { dataUrlToFile } from './data-urls'
import { getFileExtension, getFileNameWithoutExt } from './files'

test.each([
  ['report.final.xlsx', 'report.final', '.xlsx'],
  ['README', '', ''],
  ['.setting', '', '.setting'],
])(
  'for %s, getFileNameWithoutExt returns %j and getFileExtension returns %j',
  (fileName, name, extension) => {
    expect(getFileNameWithoutExt(fileName)).toBe(name)
    expect(getFileExtension(fileName)).toBe(extension)
  },
)

test('dataUrlToFile returns a file with the type and the bytes of the data URL', async () => {
  const file = dataUrlToFile('data:image/png;base64,iVBORw==', 'shot.png')
  expect(file).toMatchObject({ name: 'shot.png', type: 'image/png' })
  // 0x89 lies outside ASCII, so this fails if the decoded text is stored as UTF-8 instead of byte
  // by byte.
  expect([...new Uint8Array(await file.arrayBuffer())]).toEqual([0x89, 0x50, 0x4e, 0x47])
  // This text has no type between a colon and a semicolon; the next one has a type, but its "?"
  // isn't Base64.
  expect(() => dataUrlToFile('nothing', 'a')).toThrow()
  expect(() => dataUrlToFile('data:image/png;base64,?', 'a')).toThrow()
})
