import { Failure } from './failure'
import { t } from './language'
import type { Row } from './table'

type Named = Row<{ name: string }>

/**
 * Returns the wanted name if it is still free. Otherwise increases the number at the end of the name until no
 * row has this name.
 */
export function findFreeName(wantedName: string, existingRows: Named[]): string {
  const taken = new Set(existingRows.map((row) => row.name))
  let name = wantedName
  while (taken.has(name)) name = name.replace(/\d*$/, (digits) => String(BigInt(digits) + 1n))
  return name
}

export function assertNameNotBlank(name: string): void {
  if (!name.trim()) throw new Failure(t('名称不能只包含空格', 'A name needs more than blanks'))
}

/**
 * Throws a Failure if another row already has this name. If a row is being renamed, `renamedRowId` is the id
 * of this row, because a row may keep its own name. The Failure has the result code `failureCode`.
 */
export function assertNameNotTaken(
  name: string,
  existingRows: Named[],
  renamedRowId?: string,
  failureCode?: string,
): void {
  if (!existingRows.some((row) => row.name === name && row.id !== renamedRowId)) return
  throw new Failure(t(`名称“${name}”已存在`, `The name "${name}" is already taken`), { code: failureCode })
}
