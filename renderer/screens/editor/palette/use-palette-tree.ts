import type { PaletteNode } from '@/api/console/atoms'
import { collectParentUniqueIds } from '@/automation/flow/atom-tree'
import { refDebounced } from '@vueuse/core'
import { xor } from 'es-toolkit'
import { computed, ref, shallowRef, watch } from 'vue'
import { assignUniqueIds, filterAtomTree, linesOf } from './palette-tree'

const QUIET_MS = 200

/** The lines of a palette as its user searches it, and opens and closes its groups. */
export function usePaletteTree(roots: () => readonly PaletteNode[]) {
  const searchText = ref('')
  const settledText = refDebounced(searchText, QUIET_MS)
  const sought = computed(() => settledText.value.trim())

  const wholeTree = computed(() => assignUniqueIds(roots()))
  const found = computed(() => (sought.value ? filterAtomTree(wholeTree.value, sought.value) : undefined))
  const tree = computed(() => found.value?.tree ?? wholeTree.value)

  // Kept apart, so that the end of a search brings back what was open before it.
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
    lines: computed(() => linesOf(tree.value, expandedKeys().value)),
    isAllExpanded,
    toggleAll,
    toggle: (uniqueId: string) => void (expandedKeys().value = xor(expandedKeys().value, [uniqueId])),
  }
}
