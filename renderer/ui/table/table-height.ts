const usualRowHeight = 49
const headerHeight = 47
/** Height of the scrollbar below a table that is too wide for the window. Must match `styles.css`. */
const scrollbarHeight = 10

/** Returns the height of the scrolling area of a table, or undefined if all rows fit without scrolling. */
export function tableScrollY(
  availableHeight: number,
  rows: number,
  rowHeight = usualRowHeight,
): number | undefined {
  const neededHeight = headerHeight + rows * rowHeight + scrollbarHeight
  return availableHeight < neededHeight ? availableHeight - headerHeight : undefined
}
