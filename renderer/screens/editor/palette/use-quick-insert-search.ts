import type { PaletteNode } from '@/api/console/atoms'
import { getRecentAtoms } from '@/automation/flow/recent-atoms'
import { useAtomMetaStore } from '@/automation/project/document/atom-meta-store'
import { fuzzyMatch } from '@/foundation/helpers/text'
import { sortBy, uniqBy } from 'es-toolkit'
import { computed, ref, shallowRef } from 'vue'

/**
 * Finds the kinds of actions whose title contains all letters of the text in the same order. The best matches
 * come first, because the Enter key inserts the first result.
 */
function findAtoms<Atom extends PaletteNode>(atoms: readonly Atom[], text: string): Atom[] {
  const sought = text.toLowerCase()
  const distance = ({ title }: Atom) => {
    const name = title.toLowerCase()
    return [name === sought, name.startsWith(sought), name.includes(sought), true].indexOf(true)
  }
  const matches = atoms.filter(({ title }) => fuzzyMatch(text, title))
  return sortBy(
    uniqBy(matches, ({ key }) => key),
    [distance],
  )
}

/**
 * Provides the search results of the quick-insert box, where the user types the name of an action to insert
 * it. While the box is empty, the results are the recently used actions.
 */
export function useQuickInsertSearch() {
  const meta = useAtomMetaStore()
  const searchValue = ref('')
  const recentKeys = shallowRef<string[]>([])

  const searchResult = computed(() => {
    const atoms = meta.atomicTreeDataFlat
    const text = searchValue.value.trim()
    if (text) return findAtoms(atoms, text)
    // Look up the title of each recently used action again. Its stored title may be in another language, if
    // the user has changed the language of the client.
    return recentKeys.value.flatMap((key) => atoms.find((atom) => atom.key === key) ?? [])
  })

  function getTitleTexts(title: string): { text: string; active: boolean }[] {
    const sought = searchValue.value.trim().toLowerCase()
    const start = Math.max(title.toLowerCase().indexOf(sought), 0)
    let found = 0
    return title.split('').map((text, index) => {
      const active = index >= start && text.toLowerCase() === sought[found]
      if (active) found++
      return { text, active }
    })
  }

  const onFocus = () => void (recentKeys.value = getRecentAtoms().map(({ key }) => key))

  return { searchValue, searchResult, getTitleTexts, onFocus }
}
