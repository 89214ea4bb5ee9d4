/** The top position of each row in pixels, followed by the bottom position of the last row. */
export type RowOffsets = Float64Array

export function calculateRowOffsets<Item>(
  items: readonly Item[],
  heightOf: (item: Item) => number,
): RowOffsets {
  const offsets = new Float64Array(items.length + 1)
  let bottom = 0
  items.forEach((item, position) => (offsets[position + 1] = bottom += heightOf(item)))
  return offsets
}

/**
 * Finds the first index for which `isMatch` returns true, by binary search. All later indexes must match,
 * too. Returns `count` if no index matches.
 */
export function findFirstIndex(count: number, isMatch: (position: number) => boolean): number {
  let [low, high] = [0, count]
  while (low < high) {
    const middle = (low + high) >>> 1
    if (isMatch(middle)) high = middle
    else low = middle + 1
  }
  return low
}

export const getRowTop = (offsets: RowOffsets, position: number) => offsets[position] ?? 0

/**
 * Returns the index of the first visible row and the index after the last one. `buffer` is the number of
 * additional rows on both sides.
 */
export function getVisibleRange(
  offsets: RowOffsets,
  top: number,
  height: number,
  buffer: number,
): [number, number] {
  const count = offsets.length - 1
  const first = findFirstIndex(count, (position) => getRowTop(offsets, position + 1) > top)
  const end = findFirstIndex(count, (position) => getRowTop(offsets, position) >= top + height)
  return [Math.max(first - buffer, 0), Math.min(end + buffer, count)]
}

/**
 * Finds the gap between two rows that is nearest to the vertical position `y`. Returns the index of the row
 * below the gap.
 */
export const findNearestGap = (offsets: RowOffsets, y: number) =>
  findFirstIndex(
    offsets.length - 1,
    (position) => (getRowTop(offsets, position) + getRowTop(offsets, position + 1)) / 2 > y,
  )
