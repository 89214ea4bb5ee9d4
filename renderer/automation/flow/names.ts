import { t } from '@/foundation/i18n/i18n'
import { isGroupKey } from './blocks'
import type { SavedNode } from './flow-node'

const WORKER_BITS = 1n << 12n
const SEQUENCE_LENGTH = 4096n

let lastTime = 0n
let sequence = 0n

/** A snowflake id: unique within the page, and rising even when the clock is set back. */
function newId(prefix = 'bh'): string {
  const now = BigInt(Date.now())
  sequence = now > lastTime ? 0n : (sequence + 1n) % SEQUENCE_LENGTH
  if (now > lastTime) lastTime = now
  else if (sequence === 0n) lastTime++
  return `${prefix}${(lastTime << 22n) | WORKER_BITS | sequence}`
}

export const newNodeId = (key: string) => (isGroupKey(key) ? `group_${newId()}` : newId())

function nextFreeNumber(names: ReadonlySet<string>, prefix: string, after = 0): number {
  let number = after + 1
  while (names.has(`${prefix}${number}`)) number++
  return number
}

/** The base with the lowest number from 1 that gives a free name. */
const nextIndexedName = (names: ReadonlySet<string>, base: string, separator = '_') =>
  `${base}${separator}${nextFreeNumber(names, base + separator)}`

/** The base itself while that is free. */
export function nextFreeName(names: readonly string[], base: string): string {
  return names.includes(base) ? nextIndexedName(new Set(names), base) : base
}

/**
 * Takes the name too, so that the next one differs. Whoever needs thousands hands over the same `lastNumbers`, or
 * each would pass all those before it.
 */
export function nextResultVarName(
  base: string,
  names: Set<string>,
  lastNumbers = new Map<string, number>(),
): string {
  const number = nextFreeNumber(names, `${base}_`, lastNumbers.get(base))
  lastNumbers.set(base, number)
  const name = `${base}_${number}`
  names.add(name)
  return name
}

export function nextGroupName(nodes: readonly SavedNode[]): string {
  const names = nodes.filter(({ key }) => key === 'Code.Group').map(({ alias }) => alias)
  return nextIndexedName(new Set(names), t('flowModel.groupNameBase'), '-')
}
