import { uniq } from 'es-toolkit'
import { computed, shallowRef, type Ref } from 'vue'
import type { SavedNode } from '@/automation/flow/flow-node'
import type { FlowTree } from '@/automation/flow/flow-tree'

/** The active node, the selected ones, and the anchor from which a range is selected. */
export function useFlowSelection(nodes: Ref<readonly SavedNode[]>, tree: Ref<FlowTree>) {
  const activeId = shallowRef<string>()
  const anchorId = shallowRef<string>()
  const chosenIds = shallowRef<readonly string[]>([])
  const multiSelect = shallowRef(false)
  /** What `activate` has left selected. */
  let unchosenIds: readonly string[] = []

  /** In the order in which they were selected. */
  const selectedAtomIds = computed(() => chosenIds.value.filter((id) => tree.value.indexOf(id) >= 0))
  const checkedIds = computed(() => new Set(chosenIds.value))

  const isSelected = (id: string) => checkedIds.value.has(id)

  /** The ids of the whole block that a node stands for. */
  function getBlockNodeIds(id: string): string[] {
    const index = tree.value.indexOf(id)
    if (index < 0) return []
    const [first, last] = tree.value.blockAt(index)
    return nodes.value.slice(first, last + 1).map((node) => node.id)
  }

  /** Without an id, the active node stays. */
  function selectNodes(id: string | null, ids: readonly string[] = id ? [id] : [], setAnchor = true): void {
    if (setAnchor) anchorId.value = id ?? undefined
    if (id) activeId.value = id
    chosenIds.value = uniq(ids)
  }

  /** Without an id, nothing is selected or active. */
  function selectBlock(id: string | undefined): void {
    activeId.value = id
    selectNodes(id ?? null, id ? getBlockNodeIds(id) : [])
  }

  /** For a row that the user has not chosen himself: it could be out of sight, so no tick is set for it. */
  function activate(id: string | undefined): void {
    const tickedIds = selectedAtomIds.value
    selectBlock(id)
    if (multiSelect.value) chosenIds.value = tickedIds
    unchosenIds = chosenIds.value
  }

  function toggleMultiSelect(isOn = !multiSelect.value): void {
    multiSelect.value = isOn
    if (!isOn) activate(activeId.value)
    else if (chosenIds.value === unchosenIds) chosenIds.value = []
  }

  return {
    activeId,
    anchorId,
    selectedAtomIds,
    multiSelect,
    isSelected,
    getBlockNodeIds,
    selectNodes,
    selectBlock,
    activate,
    toggleMultiSelect,
  }
}
