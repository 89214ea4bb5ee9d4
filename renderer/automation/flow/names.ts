import { t } from '@/foundation/i18n/i18n'
import { isGroupAction } from './blocks'
import type { SavedNode } from './flow-node'

const WORKER_BITS = 1n << 12n
const SEQUENCE_LENGTH = 4096n

let lastTime = 0n
let sequence = 0n

/**
 * Creates an id from the current time and a counter. Ids are unique within the page, and each id is greater
 * than the previous one, even if the clock is set back.
 */
function newId(prefix = 'bh'): string {
  const now = BigInt(Date.now())
  sequence = now > lastTime ? 0n : (sequence + 1n) % SEQUENCE_LENGTH
  if (now > lastTime) lastTime = now
  else if (sequence === 0n) lastTime++
  return `${prefix}${(lastTime << 22n) | WORKER_BITS | sequence}`
}

export const newNodeId = (key: string) => (isGroupAction(key) ? `group_${newId()}` : newId())

function nextFreeNumber(names: ReadonlySet<string>, prefix: string, after = 0): number {
  let number = after + 1
  while (names.has(`${prefix}${number}`)) number++
  return number
}

/**
 * Adds a number to the base name, so that the new name is unused. Returns the name with the lowest possible
 * number, starting at 1.
 */
const nextIndexedName = (names: ReadonlySet<string>, base: string, separator = '_') =>
  `${base}${separator}${nextFreeNumber(names, base + separator)}`

/** Returns the base name if it is unused. Otherwise, returns the base name with a number. */
export function createUnusedName(usedNames: readonly string[], baseName: string): string {
  return usedNames.includes(baseName) ? nextIndexedName(new Set(usedNames), baseName) : baseName
}

/**
 * Returns an unused name for a flow variable, and adds the name to `names`. To create thousands of names,
 * pass the same `lastNumbers` each time. Otherwise, each call checks all numbers from 1 again.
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
