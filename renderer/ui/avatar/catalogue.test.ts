/*
 * Compares the names in the avatar catalogue with the symbols in the SVG files.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { avatarCategories, componentAvatarList } from './catalogue'

const folder = join(import.meta.dirname, '../icons/avatars')
/**
 * `.` doesn't match line breaks, so each symbol needs a line of its own. Hex colours are removed,
 * so drawings that differ only in these count as duplicates.
 */
const symbols = readdirSync(folder).flatMap((file) =>
  Array.from(
    readFileSync(join(folder, file), 'utf8').matchAll(/<symbol id="([^"]+)"[^>]*>(.+)<\/symbol>/g),
    ([, name = '', drawing = '']) => ({ name, lines: drawing.replaceAll(/#[0-9a-f]{3,6}/gi, '') }),
  ),
)

test('each of the 1005 avatars in the catalogue has its own SVG drawing', () => {
  const names = [
    ...componentAvatarList.map(({ icon }) => icon),
    ...avatarCategories.flatMap(({ list }) => list),
  ]
  expect(names).toHaveLength(1005)
  expect(new Set(symbols.map(({ name }) => name))).toEqual(new Set(names))
  expect(new Set(symbols.map(({ lines }) => lines)).size).toBe(1005)
})
