/**
 * Returns the widths of table columns in percent, for the placeholder that is displayed while a table is
 * loading. The first column is wider, because it usually contains the name.
 */
export function calculateColumnWidthsInPercent(columnCount: number): number[] {
  const count = Math.max(1, columnCount)
  if (count === 1) return [100]
  const first = Math.min(40, Math.round(100 / count) + 10)
  const other = Math.floor((100 - first) / (count - 1))
  return [first, ...Array<number>(count - 1).fill(other)]
}
