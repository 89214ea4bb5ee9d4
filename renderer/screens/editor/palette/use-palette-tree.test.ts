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
  // The search ignores upper and lower case, and expands the groups that contain results.
  ['PAGE', ['Favorites', 'Favorites/Open page', 'Web', 'Web/Open page']],
  // If only the title of a group matches, the group stays collapsed.
  ['web', ['Web']],
  // A dot matches only a dot, and not any character.
  ['.', ['Files', 'Files/Open a.b']],
  ['mail', []],
])('if the user searches the palette of actions for %j, the palette displays %j', async (text, lines) => {
  expect(await openPalette().search(text)).toEqual(lines)
})

test('if the user clears the search, the palette expands the same groups as before the search', async () => {
  const palette = openPalette()
  palette.toggle('Files')
  await palette.search('click')
  palette.toggleAll()
  expect(await palette.search('')).toEqual(['Favorites', 'Web', 'Files', 'Files/Copy', 'Files/Open a.b'])
})
