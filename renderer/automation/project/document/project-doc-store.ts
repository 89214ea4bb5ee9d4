import { memoize } from 'es-toolkit'
import { defineStore } from 'pinia'
import { computed, shallowReactive } from 'vue'
import type { SavedNode } from '@/automation/flow/flow-node'
import * as steps from '@/automation/flow/undo-history'
import { announce } from './document-events'
import { useProcessStore } from './process-store'

type Nodes = readonly SavedNode[]
type History = steps.UndoHistory<Nodes>

const noNodes: Nodes = []

/** The very same list where no node is replaced. */
function withNodes(nodes: Nodes, change: (node: SavedNode) => SavedNode): Nodes {
  const changed = nodes.map((node) => change(node))
  return changed.some((node, index) => node !== nodes[index]) ? changed : nodes
}

/** The nodes of each process, as they are saved: the one truth that rows, levels and errors are derived from. */
export const useProjectDocStore = defineStore('projectDoc', () => {
  const process = useProcessStore()
  const histories = shallowReactive(new Map<string, History>())

  const activeHistory = computed(() => histories.get(process.activeProcessId))
  const canUndo = computed(() => Boolean(activeHistory.value?.history.length))
  const canRestore = computed(() => Boolean(activeHistory.value?.restoreStack.length))

  /** Nothing for a module, and for a process that hasn't arrived or can't be read. */
  const loadedNodesOf = (processId: string) => histories.get(processId)?.present
  const getProcessNodes = (processId: string) => loadedNodesOf(processId) ?? noNodes

  function addProcess(processId: string, nodes: Nodes): void {
    histories.set(processId, steps.startHistory(nodes))
    announce('entry-loaded', processId)
  }

  function advance(processId: string, next: (history: History) => History, isFollowing = false): void {
    const history = histories.get(processId)
    const advanced = history && next(history)
    if (!advanced || advanced === history) return
    histories.set(processId, advanced)
    announce('entry-changed', processId, isFollowing)
  }

  /** One undo step of a process. */
  const perform = (processId: string, nodes: Nodes) =>
    advance(processId, (history) => steps.perform(history, nodes))

  /** One undo step. None while the process loads: the nodes would stem from its first rows only. */
  function setNodes(nodes: Nodes, processId = process.activeProcessId): void {
    if (process.isReady(processId)) perform(processId, nodes)
  }

  /** One undo step in each process in which it replaces a node. */
  function updateNodes(change: (node: SavedNode) => SavedNode, processIds = [...histories.keys()]): void {
    for (const processId of processIds) {
      const nodes = getProcessNodes(processId)
      const changed = withNodes(nodes, change)
      if (changed !== nodes) perform(processId, changed)
    }
  }

  /**
   * For the uses of something outside the flows, such as a variable that has a new name: undo doesn't bring that
   * back, so it must not bring back its former uses either.
   */
  function rewriteNodes(change: (node: SavedNode) => SavedNode, processIds = [...histories.keys()]): void {
    // The states of a process share most of their nodes.
    const changeOnce = memoize(change)
    for (const processId of processIds) {
      const follow = (nodes: Nodes) => withNodes(nodes, changeOnce)
      advance(processId, (history) => steps.rewriteHistory(history, follow), true)
    }
  }

  function step(next: (history: History) => History): void {
    // What is being typed is the newest step.
    announce('hand-over-typing')
    const former = getProcessNodes(process.activeProcessId)
    advance(process.activeProcessId, next)
    announce('entry-stepped', former)
  }

  const undo = () => step(steps.undo)
  const redo = () => step(steps.restore)

  /** Empties the active process for good. */
  const clear = () => advance(process.activeProcessId, () => steps.startHistory<Nodes>([]))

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
    rewriteNodes,
    undo,
    redo,
    clear,
    dropProcess,
    reset,
  }
})
