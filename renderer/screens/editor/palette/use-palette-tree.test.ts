import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { usePaletteTree } from './use-palette-tree'

const atom = (title: string) => ({ key: title, title })
const roots = [
  { ...atom('Favorites'), atomics: [atom('Open page')] },
  { ...atom('Web'), atomics: [atom('Open page'), atom('Click')] },
  { ...atom('Files'), atomics: [atom('Copy'), atom('Open a.b')] },
]

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function openPalette() {
  const palette = usePaletteTree(() => roots)
  async function search(text: string): Promise<string[]> {
    palette.searchText.value = text
    await vi.runAllTimersAsync()
    return palette.lines.value.map(({ node }) => node.uniqueId)
  }
  return { ...palette, search }
}

test.each([
  [
    'atoms, in opened groups and whatever the case',
    'PAGE',
    ['Favorites', 'Favorites/Open page', 'Web', 'Web/Open page'],
  ],
  ['a group by its title, closed', 'web', ['Web']],
  ['a text as it stands', '.', ['Files', 'Files/Open a.b']],
  ['nothing', 'mail', []],
])('the search finds %s', async (_, text, lines) => {
  expect(await openPalette().search(text)).toEqual(lines)
})

test('the end of a search brings back the groups that were open before it', async () => {
  const palette = openPalette()
  palette.toggle('Files')
  await palette.search('click')
  palette.toggleAll()
  expect(await palette.search('')).toEqual(['Favorites', 'Web', 'Files', 'Files/Copy', 'Files/Open a.b'])
})
