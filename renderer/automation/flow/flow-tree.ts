import { t } from '@/foundation/i18n/i18n'
import { blockMarkers, type BlockFamily, type BlockMarker } from './blocks'
import type { SavedNode } from './flow-node'

type TreeRecord = Pick<SavedNode, 'id' | 'key'>

/** The indexes of the first and the last action in a range. */
type Range = readonly [first: number, last: number]

/**
 * After this number of searches, `indexOf` creates a map of all actions to search faster. Most edits search
 * for only a few actions. Then creating a map of thousands of actions would be slower.
 */
const SEARCHES_WITHOUT_INDEX = 20

interface OpenBlock {
  family: BlockFamily
  start: number
  firstCatch?: number
}

/**
 * Finds the blocks of a flow and the nesting level of each action. The tree refers to actions by their index,
 * so a new tree is needed whenever the order of the actions changes.
 */
export class FlowTree {
  private positions?: Map<string, number>
  private searches = 0
  private readonly levels: Int32Array
  private readonly blocks = new Map<number, Range>()
  private readonly broken = new Map<number, BlockMarker>()

  constructor(private readonly nodes: readonly TreeRecord[]) {
    this.levels = new Int32Array(nodes.length)
    const open: OpenBlock[] = []
    const unpaired: OpenBlock[] = []
    nodes.forEach(({ key }, index) => {
      this.levels[index] = open.length + 1
      const marker = blockMarkers.get(key)
      if (marker) this.place(marker, index, open)
      // In old flows, `CV.is_image_exist_end` ends the block of a `CV.is_image_exist` action. So treat it
      // like End If when searching for the actions of a block.
      const pairedAs = key === 'CV.is_image_exist_end' ? blockMarkers.get('Code.IfEnd') : marker
      if (pairedAs) this.pair(pairedAs, index, unpaired)
    })
  }

  private place(marker: BlockMarker, index: number, open: OpenBlock[]): void {
    const { role, family } = marker
    const block = open.at(-1)
    if (role === 'start' || block?.family !== family) this.broken.set(index, marker)

    if (role === 'start') {
      open.push({ family, start: index })
    } else if (role === 'middle') {
      this.levels[index] = Math.max(open.length, 1)
    } else {
      this.levels[index] = open.length
      open.pop()
      if (block?.family === family) this.broken.delete(block.start)
    }
  }

  /**
   * Finds the actions that belong to the same block, such as Try, Catch and End Try. An end belongs to the
   * nearest start of the same family. Only the first Catch belongs to a block, so that the user can delete
   * any other Catch alone.
   */
  private pair({ role, family, type }: BlockMarker, index: number, unpaired: OpenBlock[]): void {
    if (role === 'start') unpaired.push({ family, start: index })
    const blockIndex = unpaired.findLastIndex((block) => block.family === family)
    const block = unpaired[blockIndex]
    if (block && type === 'catch') block.firstCatch ??= index
    if (!block || role !== 'end') return
    unpaired.length = blockIndex
    const range: Range = [block.start, index]
    for (const marker of [block.start, block.firstCatch ?? index, index]) this.blocks.set(marker, range)
  }

  /**
   * Whether this tree is also valid for a new version of the flow. This is the case if only parameters have
   * changed.
   */
  isValidFor(nodes: readonly TreeRecord[]): boolean {
    return (
      nodes.length === this.nodes.length &&
      nodes.every((node, index) => {
        const own = this.nodes[index]
        return node === own || (node.id === own?.id && node.key === own.key)
      })
    )
  }

  indexOf(id: string): number {
    if (this.searches++ < SEARCHES_WITHOUT_INDEX) return this.nodes.findIndex((node) => node.id === id)
    this.positions ??= new Map(this.nodes.map((node, index) => [node.id, index]))
    return this.positions.get(id) ?? -1
  }

  /**
   * Returns the nesting level of an action, which is 1 outside all blocks. There, the end of a block that has
   * no start has the level 0.
   */
  levelAt(index: number): number {
    return this.levels[index] ?? 1
  }

  /**
   * Returns the range of actions that are selected or moved together. For the start, the end or the Catch of
   * a block, this is the whole block. For any other action, this is only the action itself.
   */
  blockAt(index: number): Range {
    return this.blocks.get(index) ?? [index, index]
  }

  /**
   * Returns the index of the first action that stays visible after the block at `index` was collapsed. This
   * is the next action that isn't nested more deeply.
   */
  foldEndAt(index: number): number {
    let end = index + 1
    while (end < this.levels.length && this.levelAt(end) > this.levelAt(index)) end++
    return end
  }

  errorAt(index: number): string | undefined {
    const marker = this.broken.get(index)
    if (!marker) return undefined
    const { role, type, family } = marker
    return role === 'start'
      ? t('error.missingEndTag', { type, tag: `${family}end` })
      : t('flowModel.missingStart', { type, start: family })
  }

  /**
   * Returns false if the positions contain the start, the end or the Catch of a block, but not the whole
   * block.
   */
  areWholeBlocks(positions: readonly number[]): boolean {
    const held = new Set(positions)
    let covered = -1
    for (const [first, last] of positions.map((index) => this.blockAt(index)).sort(([a], [b]) => a - b)) {
      for (let index = Math.max(first, covered + 1); index <= last; index++) {
        if (!held.has(index)) return false
      }
      covered = Math.max(covered, last)
    }
    return true
  }

  /** Returns the indexes of all actions that aren't hidden inside a collapsed block. */
  visibleIndexes(foldedIds: ReadonlySet<string>): number[] {
    const folded = new Set([...foldedIds].map((id) => this.indexOf(id)))
    const visible: number[] = []
    for (let index = 0; index < this.nodes.length;) {
      visible.push(index)
      index = folded.has(index) ? this.foldEndAt(index) : index + 1
    }
    return visible
  }
}

export function isContinuous(indexes: readonly number[]): boolean {
  const sorted = indexes.toSorted((a, b) => a - b)
  return sorted.every((index, position) => position === 0 || index - 1 === sorted[position - 1])
}
