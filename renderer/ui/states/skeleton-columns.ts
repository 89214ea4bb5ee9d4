/**
 * Returns the widths of the columns in percent. The first column is wider, because it usually contains the
 * name. The others share the rest equally.
 */
export function calculateColumnWidths(columns: number): number[] {
  const count = Math.max(1, columns)
  if (count === 1) return [100]
  const first = Math.min(40, Math.round(100 / count) + 10)
  const other = Math.floor((100 - first) / (count - 1))
  return [first, ...Array<number>(count - 1).fill(other)]
}
