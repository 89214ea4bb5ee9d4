/*
 * Compares the icon names written in the Vue templates with the symbols and illustration files
 * that exist.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

const renderer = join(import.meta.dirname, '../..')
const read = (file: string) => readFileSync(join(renderer, file), 'utf8')

test('every icon name in a Vue template belongs to an existing icon', () => {
  const icons = Array.from(read('ui/icons/icons.svg').matchAll(/<symbol id="([^"]+)"/g), ([, id]) => id)
  // Cuts off the extension: `joined.svg` becomes `joined`.
  const illustrations = readdirSync(join(renderer, 'ui/icons/illustrations')).map((file) => file.slice(0, -4))
  const known = new Set([...icons, ...illustrations])
  // Only literal names are found; a bound `:name` doesn't match, because white space must precede
  // `name`.
  const usedIcons = readdirSync(renderer, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.vue'))
    .flatMap((file) =>
      Array.from(read(file).matchAll(/<(?:RIcon|IconButton)\s[^>]*?(?<=\s)name="([\w-]+)"/g), ([, name]) => ({
        name,
        file,
      })),
    )
  // If the pattern stopped matching, the next check would pass on an empty list.
  expect(usedIcons).not.toEqual([])
  expect(usedIcons.filter(({ name }) => !known.has(name))).toEqual([])
})
