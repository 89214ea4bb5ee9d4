import type { PaletteNode } from '@/api/console/atoms'
import { getRecentAtoms } from '@/automation/flow/recent-atoms'
import { useAtomMetaStore } from '@/automation/project/document/atom-meta-store'
import { fuzzyMatch } from '@/foundation/helpers/text'
import { sortBy, uniqBy } from 'es-toolkit'
import { computed, ref, shallowRef } from 'vue'

/**
 * Finds the atoms whose title contains the letters of the text in the same order. The best matches come
 * first, because the Enter key inserts the first result.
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
 * Provides the search results of the quick-insert box. Before the user types anything, these are the recently
 * used atoms.
 */
export function useQuickInsertSearch() {
  const meta = useAtomMetaStore()
  const searchValue = ref('')
  const recentKeys = shallowRef<string[]>([])

  const searchResult = computed(() => {
    const atoms = meta.atomicTreeDataFlat
    const text = searchValue.value.trim()
    if (text) return findAtoms(atoms, text)
    // Use the current title of each atom. The stored titles are in the language that the client had at that
    // time.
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
