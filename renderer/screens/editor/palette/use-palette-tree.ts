import type { PaletteNode } from '@/api/console/atoms'
import { collectParentUniqueIds } from '@/automation/flow/atom-tree'
import { refDebounced } from '@vueuse/core'
import { xor } from 'es-toolkit'
import { computed, ref, shallowRef, watch } from 'vue'
import { assignUniqueIds, filterAtomTree, getVisibleLines } from './palette-tree'

const SEARCH_DELAY_MS = 200

/**
 * Manages the tree in which the user finds all kinds of actions: the search, the expanded groups and the
 * visible lines.
 */
export function usePaletteTree(getRoots: () => readonly PaletteNode[]) {
  const searchText = ref('')
  const settledText = refDebounced(searchText, SEARCH_DELAY_MS)
  const sought = computed(() => settledText.value.trim())

  const wholeTree = computed(() => assignUniqueIds(getRoots()))
  const found = computed(() => (sought.value ? filterAtomTree(wholeTree.value, sought.value) : undefined))
  const tree = computed(() => found.value?.tree ?? wholeTree.value)

  // A search expands the groups with results. Store them in a separate list, so that after the search, the
  // same groups are expanded as before.
  const openWhileBrowsing = shallowRef<string[]>([])
  const openWhileSearching = shallowRef<string[]>([])
  const expandedKeys = () => (found.value ? openWhileSearching : openWhileBrowsing)
  watch(found, () => (openWhileSearching.value = found.value?.expandedKeys ?? []))

  const isAllExpanded = ref(false)

  function toggleAll(): void {
    isAllExpanded.value = !isAllExpanded.value
    expandedKeys().value = isAllExpanded.value ? collectParentUniqueIds(tree.value) : []
  }

  return {
    searchText,
    sought,
    lines: computed(() => getVisibleLines(tree.value, expandedKeys().value)),
    isAllExpanded,
    toggleAll,
    toggle: (uniqueId: string) => void (expandedKeys().value = xor(expandedKeys().value, [uniqueId])),
  }
}
