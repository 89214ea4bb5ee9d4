const usualRowHeight = 49
const headerHeight = 47

/** The height of a table's scrolling body, or nothing when all rows fit. */
export function tableScrollY(
  availableHeight: number,
  rows: number,
  rowHeight = usualRowHeight,
): number | undefined {
  return availableHeight < rows * rowHeight + headerHeight ? availableHeight - headerHeight : undefined
}
