/** The top position of each row in pixels, followed by the bottom position of the last row. */
export type RowOffsets = Float64Array

export function calculateRowOffsets<Item>(
  items: readonly Item[],
  heightOf: (item: Item) => number,
): RowOffsets {
  const offsets = new Float64Array(items.length + 1)
  let bottom = 0
  items.forEach((item, index) => (offsets[index + 1] = bottom += heightOf(item)))
  return offsets
}

/**
 * Finds the first index for which `isMatch` returns true, by binary search. `isMatch` must also return true
 * for all later indexes. Returns `count` if there is no match.
 */
export function findFirstIndex(count: number, isMatch: (index: number) => boolean): number {
  let [low, high] = [0, count]
  while (low < high) {
    const middle = (low + high) >>> 1
    if (isMatch(middle)) high = middle
    else low = middle + 1
  }
  return low
}

export const getRowTop = (offsets: RowOffsets, index: number): number => offsets[index] ?? 0

/**
 * Returns the index of the first row to render, and the index after the last one. These are the visible rows
 * and, above and below them, `bufferRows` additional rows.
 */
export function getVisibleRange(
  offsets: RowOffsets,
  scrollTop: number,
  viewportHeight: number,
  bufferRows: number,
): [number, number] {
  const count = offsets.length - 1
  const first = findFirstIndex(count, (index) => getRowTop(offsets, index + 1) > scrollTop)
  const end = findFirstIndex(count, (index) => getRowTop(offsets, index) >= scrollTop + viewportHeight)
  return [Math.max(first - bufferRows, 0), Math.min(end + bufferRows, count)]
}

/**
 * Finds the gap between two rows that is nearest to the vertical position `y`. Returns the index of the row
 * below the gap.
 */
export const findNearestGap = (offsets: RowOffsets, y: number): number =>
  findFirstIndex(
    offsets.length - 1,
    (index) => (getRowTop(offsets, index) + getRowTop(offsets, index + 1)) / 2 > y,
  )
