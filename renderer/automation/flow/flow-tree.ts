import { t } from '@/foundation/i18n/i18n'
import { blockMarkers, type BlockFamily, type BlockMarker } from './blocks'
import type { SavedNode } from './flow-node'

type TreeRecord = Pick<SavedNode, 'id' | 'key'>

/** The first and the last position of a run of nodes. */
type Range = readonly [first: number, last: number]

/** An edit looks up a few nodes, which is cheaper than an index of thousands. */
const SEARCHES_WITHOUT_INDEX = 20

interface OpenBlock {
  family: BlockFamily
  start: number
  firstCatch?: number
}

/** How the nodes of a process nest, by their positions. It is built anew whenever their order changes. */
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
      // Old flows end such a block with a row that the levels don't know.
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
   * An end closes the nearest start of its family, whatever was left open between them. Only the first catch belongs
   * to its block. A surplus one stands for itself, so that it can be deleted.
   */
  private pair({ role, family, type }: BlockMarker, index: number, unpaired: OpenBlock[]): void {
    if (role === 'start') unpaired.push({ family, start: index })
    const place = unpaired.findLastIndex((block) => block.family === family)
    const block = unpaired[place]
    if (block && type === 'catch') block.firstCatch ??= index
    if (!block || role !== 'end') return
    unpaired.length = place
    const range: Range = [block.start, index]
    for (const marker of [block.start, block.firstCatch ?? index, index]) this.blocks.set(marker, range)
  }

  /** Whether it holds for these nodes too, as it does after a change of parameters. */
  describes(nodes: readonly TreeRecord[]): boolean {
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

  /** An end that closes nothing has level 0. */
  levelAt(index: number): number {
    return this.levels[index] ?? 1
  }

  /** A start, its end and its catch stand for their whole block, any other node for itself. */
  blockAt(index: number): Range {
    return this.blocks.get(index) ?? [index, index]
  }

  /** Where a fold of this row ends: at the next row that is no deeper, which stays in sight. */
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

  /** Whether every block that one of these positions stands for is among them in full. */
  holdsWholeBlocks(positions: readonly number[]): boolean {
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

  /** The positions of the rows that no folded row hides. */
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
  return sorted.every((index, place) => place === 0 || index - 1 === sorted[place - 1])
}
