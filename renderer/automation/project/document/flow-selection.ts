import { uniq } from 'es-toolkit'
import { computed, shallowRef, type Ref } from 'vue'
import type { SavedNode } from '@/automation/flow/flow-node'
import type { FlowTree } from '@/automation/flow/flow-tree'

/**
 * Manages the active node, the selected nodes and the anchor. The anchor is the node from which the user
 * selects a range with the Shift key.
 */
export function useFlowSelection(nodes: Ref<readonly SavedNode[]>, tree: Ref<FlowTree>) {
  const activeId = shallowRef<string>()
  const anchorId = shallowRef<string>()
  const selectedIds = shallowRef<readonly string[]>([])
  const multiSelect = shallowRef(false)
  /**
   * The last selection that was set by `activate` and not by the user. This selection is cleared when the
   * user turns on multi-select mode.
   */
  let automaticallySelectedIds: readonly string[] = []

  /** The ids of the selected nodes, in the order in which they were selected. */
  const selectedAtomIds = computed(() => selectedIds.value.filter((id) => tree.value.indexOf(id) >= 0))
  const selectedIdSet = computed(() => new Set(selectedIds.value))

  const isSelected = (id: string) => selectedIdSet.value.has(id)

  /**
   * Returns the ids of all nodes in a block if the given node starts or ends this block. For any other node,
   * returns only its own id.
   */
  function getBlockNodeIds(id: string): string[] {
    const index = tree.value.indexOf(id)
    if (index < 0) return []
    const [first, last] = tree.value.blockAt(index)
    return nodes.value.slice(first, last + 1).map((node) => node.id)
  }

  /**
   * Selects the nodes in `ids`, and activates the node `id`. If `id` is null, the active node stays the same.
   */
  function selectNodes(id: string | null, ids: readonly string[] = id ? [id] : [], setAnchor = true): void {
    if (setAnchor) anchorId.value = id ?? undefined
    if (id) activeId.value = id
    selectedIds.value = uniq(ids)
  }

  /**
   * Activates and selects a node. If the node starts or ends a block, the whole block is selected. If `id` is
   * undefined, no node is active or selected afterwards.
   */
  function selectBlock(id: string | undefined): void {
    activeId.value = id
    selectNodes(id ?? null, id ? getBlockNodeIds(id) : [])
  }

  /**
   * Activates a node that the user hasn't clicked, for instance after a deletion. In multi-select mode, the
   * checkboxes stay unchanged, because the row may be outside the visible area.
   */
  function activate(id: string | undefined): void {
    const tickedIds = selectedAtomIds.value
    selectBlock(id)
    if (multiSelect.value) selectedIds.value = tickedIds
    automaticallySelectedIds = selectedIds.value
  }

  function toggleMultiSelect(isOn = !multiSelect.value): void {
    multiSelect.value = isOn
    if (!isOn) activate(activeId.value)
    else if (selectedIds.value === automaticallySelectedIds) selectedIds.value = []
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
