import { getDescriptionText } from '@/automation/atoms/row/description'
import type { SavedNode } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { delay } from 'es-toolkit'
import { computed, shallowRef, watch, type ShallowRef } from 'vue'

/**
 * Searching a long flow takes time. After this many milliseconds, the search is interrupted for a moment, so
 * that the page can react to the user.
 */
const SLICE_MS = 12

/**
 * Finds all rows of the flow whose name or description contains the search text, including rows in collapsed
 * blocks.
 */
export function useFlowSearch(
  getSearchText: () => string,
): ShallowRef<{ sought: string; ids: string[]; processId: string | undefined }> {
  const flow = useFlowStore()
  const process = useProcessStore()
  /** Id of the flow in the active tab. Undefined while this flow is still loading. */
  const processId = computed(() => flow.loadedNodes && process.activeProcessId)
  const matches = shallowRef({ sought: '', ids: Array<string>(), processId: processId.value })
  let texts = new WeakMap<SavedNode, string>()

  function textOf(saved: SavedNode, index: number): string {
    let known = texts.get(saved)
    if (known === undefined) {
      const node = flow.nodeAt(index)
      known = node ? `${node.alias || node.title}\n${getDescriptionText(node)}`.toLowerCase() : ''
      texts.set(saved, known)
    }
    return known
  }

  const sources = [() => getSearchText().toLowerCase(), () => flow.nodes, processId] as const
  watch(sources, async ([sought, nodes, searchedId], _, onCleanup) => {
    let isOutdated = false
    onCleanup(() => (isOutdated = true))
    // Delete the cached descriptions when the user has ended the search. They contain the names of elements
    // and variables, which may be renamed before the next search.
    if (!sought) texts = new WeakMap()

    const found: string[] = []
    let pauseAt = performance.now() + SLICE_MS
    for (const [index, node] of sought ? nodes.entries() : []) {
      if (textOf(node, index).includes(sought)) found.push(node.id)
      if (performance.now() < pauseAt) continue
      await delay(0)
      if (isOutdated) return
      pauseAt = performance.now() + SLICE_MS
    }
    matches.value = { sought, ids: found, processId: searchedId }
  })

  return matches
}
