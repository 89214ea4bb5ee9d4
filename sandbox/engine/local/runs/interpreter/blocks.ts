import { type Bilingual, t } from '../../../base/language'
import type { SavedNode } from '../../../state/saved-flow'

export interface Line {
  node: SavedNode
  /** Number of the action in its flow, starting with 1. */
  number: number
}

/** An action of the flow, and the blocks that are indented below it. */
export interface Branch extends Line {
  body: Block[]
}

/**
 * If the user starts a run in the middle of a loop, the rest of the loop is executed only once. This rest is
 * a block of the kind "round".
 */
export type BlockKind = 'action' | 'if' | 'loop' | 'try' | 'group' | 'round'

export interface Block {
  kind: BlockKind
  branches: [Branch, ...Branch[]]
  lastLine: number
}

export class BrokenBlock extends Error {
  constructor(
    readonly line: Line,
    readonly text: Bilingual,
  ) {
    super(text['en-US'])
  }
}

const MARKERS: Partial<Record<BlockKind, { middle: string[]; end: string }>> = {
  if: { middle: ['Code.ElseIf', 'Code.Else'], end: 'Code.IfEnd' },
  loop: { middle: [], end: 'Code.ForEnd' },
  try: { middle: ['Code.Catch', 'Code.Finally'], end: 'Code.TryEnd' },
  group: { middle: [], end: 'Code.GroupEnd' },
}
const MARKER_KEYS = new Set(Object.values(MARKERS).flatMap(({ middle, end }) => [...middle, end]))
export const JUMP_KEYS = ['Code.Break', 'Code.Continue']

/** Converts the flat list of a flow's actions to nested blocks, such as loops and conditions. */
export function convertActionsToBlocks(actions: SavedNode[], getKind: (key: string) => BlockKind): Block[] {
  const top: Block[] = []
  const open: Block[] = []
  for (const [index, node] of actions.entries()) {
    const line = { node, number: index + 1, body: [] }
    const inner = open.at(-1)
    const markers = inner && MARKERS[inner.kind]
    if (inner && node.key === markers?.end) {
      inner.lastLine = line.number
      open.pop()
    } else if (inner && markers?.middle.includes(node.key)) {
      inner.branches.push(line)
    } else if (MARKER_KEYS.has(node.key)) {
      throw new BrokenBlock(line, t('不在与它对应的块中', 'It stands outside its block'))
    } else if (JUMP_KEYS.includes(node.key) && !node.disabled && !open.some(({ kind }) => kind === 'loop')) {
      throw new BrokenBlock(line, t('只能放在循环中', 'It only works inside a loop'))
    } else {
      const block: Block = { kind: getKind(node.key), branches: [line], lastLine: line.number }
      const siblings = inner?.branches.at(-1)?.body ?? top
      siblings.push(block)
      if (block.kind !== 'action') open.push(block)
    }
  }
  const unclosed = open.at(-1)
  if (unclosed) throw new BrokenBlock(unclosed.branches[0], t('缺少结束标记', 'The block has no end'))
  return top
}

/**
 * Returns the blocks to execute if the user runs only some lines of a flow. If the first line is inside an If
 * or a loop, the rest of this If or loop is executed once, without checking its condition.
 */
export function selectBlocksInLines(blocks: Block[], firstLine: number, lastLine: number): Block[] {
  return blocks.flatMap((block): Block[] => {
    const [opening, ...others] = block.branches
    if (block.lastLine < firstLine || opening.number > lastLine) return []
    const cut = (branch: Branch) => ({
      ...branch,
      body: selectBlocksInLines(branch.body, firstLine, lastLine),
    })
    const entered = block.branches.findLast(({ number }) => number <= firstLine) ?? opening
    if (opening.number >= firstLine || block.kind === 'try') {
      const rest = others.filter(({ number }) => number <= lastLine).map(cut)
      // If the user has started the run in the middle of a Catch block, execute the lines of this block
      // separately. Otherwise the whole block would be skipped, because there was no error.
      const lead = entered.node.key === 'Code.Catch' ? cut(entered).body : []
      return [...lead, { ...block, branches: [cut(opening), ...rest] }]
    }
    return block.kind === 'loop' ? [{ ...block, kind: 'round', branches: [cut(opening)] }] : cut(entered).body
  })
}
