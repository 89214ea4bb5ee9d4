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

/** Applies a change to all nodes. Returns the same list if no node has changed. */
function withNodes(nodes: Nodes, change: (node: SavedNode) => SavedNode): Nodes {
  const changed = nodes.map((node) => change(node))
  return changed.some((node, index) => node !== nodes[index]) ? changed : nodes
}

/**
 * The nodes of each process in the form in which they are saved, and the undo history. Rows, levels and
 * errors are all computed from these nodes.
 */
export const useProjectDocStore = defineStore('projectDoc', () => {
  const process = useProcessStore()
  const histories = shallowReactive(new Map<string, History>())

  const activeHistory = computed(() => histories.get(process.activeProcessId))
  const canUndo = computed(() => Boolean(activeHistory.value?.history.length))
  const canRestore = computed(() => Boolean(activeHistory.value?.restoreStack.length))

  /**
   * Returns the nodes of a process. Returns undefined for a module, and for a process that isn't loaded or is
   * damaged.
   */
  const getLoadedNodes = (processId: string) => histories.get(processId)?.present
  const getProcessNodes = (processId: string) => getLoadedNodes(processId) ?? noNodes

  function addProcess(processId: string, nodes: Nodes): void {
    histories.set(processId, steps.createHistory(nodes))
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

  /** Replaces the nodes of a process, as one undo step. */
  const perform = (processId: string, nodes: Nodes) =>
    updateHistory(processId, (history) => steps.perform(history, nodes))

  /**
   * Replaces the nodes of a process, as one undo step. Does nothing while the process is loading, because the
   * new nodes would be based on an incomplete flow.
   */
  function setNodes(nodes: Nodes, processId = process.activeProcessId): void {
    if (process.isReady(processId)) perform(processId, nodes)
  }

  /**
   * Applies a change to all nodes of the given processes. This creates one undo step in each process that has
   * changed.
   */
  function updateNodes(change: (node: SavedNode) => SavedNode, processIds = [...histories.keys()]): void {
    for (const processId of processIds) {
      const nodes = getProcessNodes(processId)
      const changed = withNodes(nodes, change)
      if (changed !== nodes) perform(processId, changed)
    }
  }

  /**
   * Updates the nodes after something outside the flows has changed, such as the name of a variable. Undo
   * can't restore the old name of the variable. So the nodes in the undo history are updated as well.
   */
  function updateNodesAndHistory(
    change: (node: SavedNode) => SavedNode,
    processIds = [...histories.keys()],
  ): void {
    // The steps in the undo history share most of their nodes. Change each node only once.
    const changeOnce = memoize(change)
    for (const processId of processIds) {
      const changeNodes = (nodes: Nodes) => withNodes(nodes, changeOnce)
      updateHistory(processId, (history) => steps.changeAllStates(history, changeNodes), true)
    }
  }

  function performStep(undoOrRedo: (history: History) => History): void {
    // First apply the text that the user is typing, so that undo affects this newest edit.
    emitPageEvent('store-typed-text')
    const formerNodes = getProcessNodes(process.activeProcessId)
    updateHistory(process.activeProcessId, undoOrRedo)
    emitPageEvent('flow-undone-or-redone', formerNodes)
  }

  const undo = () => performStep(steps.undo)
  const redo = () => performStep(steps.restore)

  /** Deletes all nodes of the active process. The undo history is deleted, too. */
  const clear = () => updateHistory(process.activeProcessId, () => steps.createHistory<Nodes>([]))

  const dropProcess = (processId: string) => histories.delete(processId)
  const reset = () => histories.clear()

  return {
    canUndo,
    canRestore,
    getLoadedNodes,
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
