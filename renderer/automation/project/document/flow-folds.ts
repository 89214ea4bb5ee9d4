/*
 * Keeps the ids of folded blocks and derives the visible indexes from them through the tree.
 * Folding adds one id, while every way of opening goes through `unfold`, which judges each id by
 * its current index.
 */
import { computed, shallowRef, type Ref } from 'vue'
import type { FlowTree } from '@/automation/flow/flow-tree'

export function useFlowFolds(tree: Ref<FlowTree>) {
  const foldedIds = shallowRef<ReadonlySet<string>>(new Set())

  const visibleIndexes = computed(() => tree.value.visibleIndexes(foldedIds.value))

  const isFolded = (id: string) => foldedIds.value.has(id)

  function unfold(isMeant: (index: number) => boolean): void {
    const staying = [...foldedIds.value].filter((id) => !isMeant(tree.value.indexOf(id)))
    // Assigning a new set only when an id was dropped spares dependents a needless update.
    if (staying.length < foldedIds.value.size) foldedIds.value = new Set(staying)
  }

  /** Unfolding opens the blocks inside as well. */
  function toggleNodeFold(id: string): void {
    const first = tree.value.indexOf(id)
    const end = tree.value.foldEndAt(first)
    if (isFolded(id)) unfold((index) => index >= first && index < end)
    else foldedIds.value = new Set(foldedIds.value).add(id)
  }

  /** Unfolds what hides the node. */
  function reveal(id: string): void {
    const hidden = tree.value.indexOf(id)
    // With a fold at 2 that ends at 6, revealing 4 opens it, but revealing 2 doesn't, because 2 <
    // 2 fails.
    unfold((index) => index >= 0 && index < hidden && hidden < tree.value.foldEndAt(index))
  }

  const unfoldAll = () => unfold(() => true)

  return { visibleIndexes, isFolded, toggleNodeFold, reveal, unfoldAll }
}
