import { isEqual } from 'es-toolkit'
import { defineStore } from 'pinia'
import { computed, shallowRef, watch } from 'vue'
import type { FormValue } from '@/api/console/atoms'
import { isFoldableAction, isGroupAction } from '@/automation/flow/blocks'
import type { FlowRow, NodeFlags, SavedNode } from '@/automation/flow/flow-node'
import { FlowTree } from '@/automation/flow/flow-tree'
import { renderValueText } from '@/automation/flow/form-value'
import { withNodeFlag } from '@/automation/flow/node-forms'
import { onPageEvent } from '@/foundation/page/event-bus'
import { useDefinitionStore } from './definition-store'
import { emitPageEvent } from './document-events'
import { useCollapsedBlocks } from './collapsed-blocks'
import { createFlowRowBuilder } from './flow-row-builder'
import { useFlowSelection } from './flow-selection'
import { useLoadingStore } from './loading-store'
import { useProcessStore } from './process-store'
import { useProjectDocStore } from './project-doc-store'

const noNodes: readonly SavedNode[] = []

/**
 * The active flow as the editor displays it, with the selected actions and the collapsed blocks. The actions
 * themselves are stored in `useProjectDocStore`.
 */
export const useFlowStore = defineStore('flow', () => {
  const process = useProcessStore()
  const doc = useProjectDocStore()
  const definitions = useDefinitionStore()
  const loading = useLoadingStore()

  /**
   * The actions of the active flow. Undefined until the flow is completely loaded, and while a Python module
   * is active.
   */
  const loadedNodes = computed(() =>
    process.operationDisabled ? undefined : doc.loadedNodesOf(process.activeProcessId),
  )
  const shownNodes = computed(() => loadedNodes.value ?? loading.getPreview(process.activeProcessId))
  const nodes = computed(() => shownNodes.value ?? noNodes)
  const tree = computed<FlowTree>((former) =>
    former?.isValidFor(nodes.value) ? former : new FlowTree(nodes.value),
  )

  const { nodeAt, toRow } = createFlowRowBuilder(nodes)
  const selection = useFlowSelection(nodes, tree)
  const folds = useCollapsedBlocks(tree)
  const { activeId } = selection
  const jumpFlowId = shallowRef('')

  const indexOfNode = (id: string | undefined) => (id ? tree.value.indexOf(id) : -1)
  const levelAt = (index: number) => tree.value.levelAt(index)

  const activeAtom = computed(() => nodeAt(indexOfNode(activeId.value)) ?? null)

  function rowAt(index: number): FlowRow | undefined {
    const node = nodeAt(index)
    if (!node) return undefined
    const rowState = {
      index,
      level: levelAt(index),
      hasFold: isFoldableAction(node.key),
      isOpen: !folds.isFolded(node.id),
      checked: selection.isSelected(node.id),
    }
    // While a long flow is loading, its last actions are still missing, so many blocks seem to have no end.
    // Don't report this as an error.
    return toRow(node, rowState, loadedNodes.value && tree.value.errorAt(index))
  }

  const rowOf = (id: string) => rowAt(indexOfNode(id))

  /**
   * Returns the id of the action at the other end of a block. For example, the other end of an If is its End
   * If, and vice versa.
   */
  function getPartnerId(id: string): string | undefined {
    const index = indexOfNode(id)
    const [first, last] = tree.value.blockAt(index)
    return first === last ? undefined : nodes.value[index === last ? first : last]?.id
  }

  function replaceNodes(ids: readonly string[], change: (node: SavedNode) => SavedNode): void {
    const changes = ids.flatMap((id) => {
      const index = indexOfNode(id)
      const node = nodes.value[index]
      const changed = node && change(node)
      return changed && !isEqual(changed, node) ? { index, changed } : []
    })
    if (changes.length === 0) return
    const replaced = [...nodes.value]
    for (const { index, changed } of changes) replaced[index] = changed
    doc.setNodes(replaced)
  }

  const setNodeFlag = (ids: readonly string[], flag: keyof NodeFlags, isOn: boolean) =>
    replaceNodes(ids, (node) => withNodeFlag(node, flag, isOn))

  /** Sets parameters of the action `id`. Does nothing if this action was deleted. */
  const setFormItemValues = (values: Record<string, FormValue | undefined>, id: string) =>
    replaceNodes([id], (saved) => definitions.withFormValues(saved, values))

  function renameNode(id: string, alias: string): void {
    const partnerId = isGroupAction(nodes.value[indexOfNode(id)]?.key ?? '') && getPartnerId(id)
    replaceNodes(partnerId ? [id, partnerId] : [id], (node) => ({ ...node, alias }))
  }

  function setFormItemValue(key: string, value: FormValue | undefined, id: string): void {
    if (key === 'anotherName') renameNode(id, String(renderValueText(value) ?? ''))
    else setFormItemValues({ [key]: value }, id)
  }

  function emitScrollToNode(id: string): void {
    folds.unfoldToNode(id)
    emitPageEvent('flowScrollRequest', id)
  }

  function setJumpFlowId(id: string): void {
    jumpFlowId.value = id
  }

  function jumpBack(): void {
    if (activeId.value) emitScrollToNode(activeId.value)
    setJumpFlowId('')
  }

  function startAtTop(): void {
    folds.unfoldAll()
    setJumpFlowId('')
    selection.activate(nodes.value[0]?.id)
  }

  function reset(): void {
    selection.multiSelect.value = false
    startAtTop()
  }

  /**
   * If undo or redo has removed actions, selects the action that is now in their position, so that the user
   * sees where the flow has changed.
   */
  function activateRowAtChange(formerNodes: readonly SavedNode[]): void {
    const removedIndex = formerNodes.findIndex(({ id }) => indexOfNode(id) < 0)
    if (removedIndex < 0) return
    const id = (nodes.value[removedIndex] ?? nodes.value.at(-1))?.id
    folds.unfoldToNode(id ?? '')
    selection.activate(id)
  }

  const shownProcessId = computed(() => shownNodes.value && process.activeProcessId)

  function listen(): void {
    onPageEvent('flow-undone-or-redone', activateRowAtChange)
    watch(
      [shownProcessId, tree],
      ([processId], [formerId, formerTree]) => {
        if (processId !== formerId) {
          startAtTop()
        } else if (indexOfNode(activeId.value) < 0) {
          const formerIndex = Math.max(formerTree.indexOf(activeId.value ?? ''), 0)
          selection.activate((nodes.value[formerIndex] ?? nodes.value.at(-1))?.id)
        }
      },
      { flush: 'sync' },
    )
  }

  return {
    ...selection,
    ...folds,
    loadedNodes,
    nodes,
    tree,
    activeAtom,
    jumpFlowId,
    indexOfNode,
    levelAt,
    nodeAt,
    rowAt,
    rowOf,
    getPartnerId,
    setNodeFlag,
    setFormItemValue,
    setFormItemValues,
    emitScrollToNode,
    setJumpFlowId,
    jumpBack,
    listen,
    reset,
  }
})
