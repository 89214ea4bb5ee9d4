import { memoize } from 'es-toolkit'
import { defineStore } from 'pinia'
import { computed, shallowReactive } from 'vue'
import type { SavedNode } from '@/automation/flow/flow-node'
import * as steps from '@/automation/flow/undo-history'
import { emitPageEvent } from './document-events'
import { useProcessStore } from './process-store'

type Nodes = readonly SavedNode[]
type History = steps.UndoHistory<Nodes>

const noNodes: Nodes = []

/** Applies a change to all actions in a list. Returns the same list if no action has changed. */
function withNodes(nodes: Nodes, change: (node: SavedNode) => SavedNode): Nodes {
  const changed = nodes.map((node) => change(node))
  return changed.some((node, index) => node !== nodes[index]) ? changed : nodes
}

/**
 * The actions of each flow in the form in which they are saved, with the undo history of the flow. Everything
 * else that the editor displays is computed from these actions, such as their indentation and errors.
 */
export const useProjectDocStore = defineStore('projectDoc', () => {
  const process = useProcessStore()
  const histories = shallowReactive(new Map<string, History>())

  const activeHistory = computed(() => histories.get(process.activeProcessId))
  const canUndo = computed(() => Boolean(activeHistory.value?.history.length))
  const canRestore = computed(() => Boolean(activeHistory.value?.restoreStack.length))

  /**
   * Returns the actions of a flow. Returns undefined if the flow isn't loaded or is damaged, and for the id
   * of a Python module.
   */
  const loadedNodesOf = (processId: string) => histories.get(processId)?.present
  const getProcessNodes = (processId: string) => loadedNodesOf(processId) ?? noNodes

  function addProcess(processId: string, nodes: Nodes): void {
    histories.set(processId, steps.createUndoHistory(nodes))
    emitPageEvent('entry-loaded', processId)
  }

  function updateHistory(
    processId: string,
    change: (history: History) => History,
    isFollowing = false,
  ): void {
    const history = histories.get(processId)
    const changedHistory = history && change(history)
    if (!changedHistory || changedHistory === history) return
    histories.set(processId, changedHistory)
    emitPageEvent('entry-changed', processId, isFollowing)
  }

  /** Replaces all actions of a flow, as one undo step. */
  const perform = (processId: string, nodes: Nodes) =>
    updateHistory(processId, (history) => steps.perform(history, nodes))

  /**
   * Replaces all actions of a flow, as one undo step. Does nothing while the flow is loading, because the new
   * list would be based on an incomplete flow.
   */
  function setNodes(nodes: Nodes, processId = process.activeProcessId): void {
    if (process.isReady(processId)) perform(processId, nodes)
  }

  /**
   * Applies a change to all actions of the given flows. In each changed flow, the user can undo this in one
   * step.
   */
  function updateNodes(change: (node: SavedNode) => SavedNode, processIds = [...histories.keys()]): void {
    for (const processId of processIds) {
      const nodes = getProcessNodes(processId)
      const changed = withNodes(nodes, change)
      if (changed !== nodes) perform(processId, changed)
    }
  }

  /**
   * Updates the actions after a change that undo doesn't revert, such as a new name of a variable. The undo
   * history is updated as well. Otherwise, undo would bring back actions with the old name.
   */
  function updateNodesAndHistory(
    change: (node: SavedNode) => SavedNode,
    processIds = [...histories.keys()],
  ): void {
    // The states in the undo history share most of their actions. Change each action only once.
    const changeOnce = memoize(change)
    for (const processId of processIds) {
      const changeNodes = (nodes: Nodes) => withNodes(nodes, changeOnce)
      updateHistory(processId, (history) => steps.changeAllStates(history, changeNodes), true)
    }
  }

  function performStep(undoOrRedo: (history: History) => History): void {
    // First apply the text that the user is typing, so that undo reverts this newest edit.
    emitPageEvent('store-typed-text')
    const formerNodes = getProcessNodes(process.activeProcessId)
    updateHistory(process.activeProcessId, undoOrRedo)
    emitPageEvent('flow-undone-or-redone', formerNodes)
  }

  const undo = () => performStep(steps.undo)
  const redo = () => performStep(steps.restore)

  /** Deletes all actions of the active flow, together with its undo history. */
  const clear = () => updateHistory(process.activeProcessId, () => steps.createUndoHistory<Nodes>([]))

  const dropProcess = (processId: string) => histories.delete(processId)
  const reset = () => histories.clear()

  return {
    canUndo,
    canRestore,
    loadedNodesOf,
    getProcessNodes,
    addProcess,
    perform,
    setNodes,
    updateNodes,
    updateNodesAndHistory,
    undo,
    redo,
    clear,
    dropProcess,
    reset,
  }
})
