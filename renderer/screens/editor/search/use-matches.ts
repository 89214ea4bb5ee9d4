import { descriptionText } from '@/automation/atoms/row/description'
import type { SavedNode } from '@/automation/flow/flow-node'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useProcessStore } from '@/automation/project/document/process-store'
import { delay } from 'es-toolkit'
import { computed, shallowRef, watch } from 'vue'

/** Making the sentences of a long flow takes a while; after so much of it the page gets a turn. */
const SLICE_MS = 12

/** The ids of the rows whose name or sentence holds the text, those that are folded away too. */
export function useMatches(text: () => string) {
  const flow = useFlowStore()
  const process = useProcessStore()
  /** Nothing until all its rows are there. */
  const processId = computed(() => flow.loadedNodes && process.activeProcessId)
  const matches = shallowRef({ sought: '', ids: Array<string>(), processId: processId.value })
  let texts = new WeakMap<SavedNode, string>()

  function textOf(saved: SavedNode, index: number): string {
    let known = texts.get(saved)
    if (known === undefined) {
      const node = flow.nodeAt(index)
      known = node ? `${node.alias || node.title}\n${descriptionText(node)}`.toLowerCase() : ''
      texts.set(saved, known)
    }
    return known
  }

  const sources = [() => text().toLowerCase(), () => flow.nodes, processId] as const
  watch(sources, async ([sought, nodes, searchedId], _, onCleanup) => {
    let isOutdated = false
    onCleanup(() => (isOutdated = true))
    // A sentence also names things outside its node, which may be renamed until the next search.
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
