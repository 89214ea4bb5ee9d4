import { uniq } from 'es-toolkit'
import { computed, shallowRef, type Ref } from 'vue'
import type { SavedNode } from '@/automation/flow/flow-node'
import type { FlowTree } from '@/automation/flow/flow-tree'

/**
 * Manages which actions of the flow are selected, and which one is active: the editor shows the parameters of
 * the active action. The anchor is the action at which a selection with the Shift key starts.
 */
export function useFlowSelection(nodes: Ref<readonly SavedNode[]>, tree: Ref<FlowTree>) {
  const activeId = shallowRef<string>()
  const anchorId = shallowRef<string>()
  const selectedIds = shallowRef<readonly string[]>([])
  const multiSelect = shallowRef(false)
  /**
   * The actions that were selected automatically and not by the user, for instance after a deletion. They are
   * deselected when the user turns on multi-select mode.
   */
  let automaticallySelectedIds: readonly string[] = []

  /**
   * The ids of the selected actions, in the order in which they were selected. Deleted actions are left out.
   */
  const selectedAtomIds = computed(() => selectedIds.value.filter((id) => tree.value.indexOf(id) >= 0))
  const selectedIdSet = computed(() => new Set(selectedIds.value))

  const isSelected = (id: string) => selectedIdSet.value.has(id)

  /**
   * If the action starts or ends a block, such as If … End If, returns the ids of all actions in this block.
   * Otherwise, returns only the id of the action itself.
   */
  function getBlockNodeIds(id: string): string[] {
    const index = tree.value.indexOf(id)
    if (index < 0) return []
    const [first, last] = tree.value.blockAt(index)
    return nodes.value.slice(first, last + 1).map((node) => node.id)
  }

  /**
   * Selects the actions `ids`, and makes `id` the active action. If `id` is null, the active action stays the
   * same. If `setAnchor` is true, the next selection with the Shift key starts at the action `id`.
   */
  function selectNodes(id: string | null, ids: readonly string[] = id ? [id] : [], setAnchor = true): void {
    if (setAnchor) anchorId.value = id ?? undefined
    if (id) activeId.value = id
    selectedIds.value = uniq(ids)
  }

  /**
   * Selects an action and makes it the active one. If the action starts or ends a block, such as If … End If,
   * the whole block is selected. If `id` is undefined, no action is selected or active afterwards.
   */
  function selectBlock(id: string | undefined): void {
    activeId.value = id
    selectNodes(id ?? null, id ? getBlockNodeIds(id) : [])
  }

  /**
   * Selects an action automatically, for instance after a deletion. In multi-select mode, the action only
   * becomes the active one, because the user selects the actions with checkboxes.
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
