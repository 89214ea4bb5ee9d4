import { Failure } from './failure'
import { t } from './language'
import type { Row } from './table'

type Named = Row<{ name: string }>

/**
 * Returns the wanted name if no row has it. Otherwise returns the name with the next free number at its end.
 */
export function findFreeName(wanted: string, rows: Named[]): string {
  const taken = new Set(rows.map((row) => row.name))
  let name = wanted
  while (taken.has(name)) name = name.replace(/\d*$/, (digits) => String(BigInt(digits) + 1n))
  return name
}

export function assertNameNotBlank(name: string): void {
  if (!name.trim()) throw new Failure(t('名称不能只包含空格', 'A name needs more than blanks'))
}

/**
 * Throws a Failure if another row already has this name. `ownId` is the id of the row that is being renamed,
 * which may keep its name.
 */
export function assertNameNotTaken(name: string, rows: Named[], ownId?: string, code?: string): void {
  if (!rows.some((row) => row.name === name && row.id !== ownId)) return
  throw new Failure(t(`名称“${name}”已存在`, `The name "${name}" is already taken`), { code })
}
