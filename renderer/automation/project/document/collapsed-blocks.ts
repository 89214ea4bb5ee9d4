import { computed, shallowRef, type Ref } from 'vue'
import type { FlowTree } from '@/automation/flow/flow-tree'

export function useCollapsedBlocks(tree: Ref<FlowTree>) {
  const foldedIds = shallowRef<ReadonlySet<string>>(new Set())

  const visibleIndexes = computed(() => tree.value.visibleIndexes(foldedIds.value))

  const isFolded = (id: string) => foldedIds.value.has(id)

  function unfold(shouldUnfold: (index: number) => boolean): void {
    const stillFolded = [...foldedIds.value].filter((id) => !shouldUnfold(tree.value.indexOf(id)))
    if (stillFolded.length < foldedIds.value.size) foldedIds.value = new Set(stillFolded)
  }

  /**
   * Collapses or expands the block that starts with the action `id`. Expanding also expands all blocks
   * inside.
   */
  function toggleNodeFold(id: string): void {
    const first = tree.value.indexOf(id)
    const end = tree.value.foldEndAt(first)
    if (isFolded(id)) unfold((index) => index >= first && index < end)
    else foldedIds.value = new Set(foldedIds.value).add(id)
  }

  /** Expands all collapsed blocks that hide the action `id`. */
  function unfoldToNode(id: string): void {
    const hiddenIndex = tree.value.indexOf(id)
    unfold((index) => index >= 0 && index < hiddenIndex && hiddenIndex < tree.value.foldEndAt(index))
  }

  const unfoldAll = () => unfold(() => true)

  return { visibleIndexes, isFolded, toggleNodeFold, unfoldToNode, unfoldAll }
}
