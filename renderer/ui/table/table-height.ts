const usualRowHeight = 49
const headerHeight = 47

/** Returns the height of the scrolling area of a table, or undefined if all rows fit without scrolling. */
export function tableScrollY(
  availableHeight: number,
  rows: number,
  rowHeight = usualRowHeight,
): number | undefined {
  return availableHeight < rows * rowHeight + headerHeight ? availableHeight - headerHeight : undefined
}
