/** Where each row begins, and after those where the last one ends. */
export type Offsets = Float64Array

export function offsetsOf<Item>(items: readonly Item[], heightOf: (item: Item) => number): Offsets {
  const offsets = new Float64Array(items.length + 1)
  let bottom = 0
  items.forEach((item, position) => (offsets[position + 1] = bottom += heightOf(item)))
  return offsets
}

/** The first position for which the test holds, where it holds for all later ones too; else the count. */
export function bisect(count: number, holds: (position: number) => boolean): number {
  let [low, high] = [0, count]
  while (low < high) {
    const middle = (low + high) >>> 1
    if (holds(middle)) high = middle
    else low = middle + 1
  }
  return low
}

export const topOf = (offsets: Offsets, position: number) => offsets[position] ?? 0

/** The rows in a viewport and `buffer` more on either side, the end not included. */
export function rangeIn(offsets: Offsets, top: number, height: number, buffer: number): [number, number] {
  const count = offsets.length - 1
  const first = bisect(count, (position) => topOf(offsets, position + 1) > top)
  const end = bisect(count, (position) => topOf(offsets, position) >= top + height)
  return [Math.max(first - buffer, 0), Math.min(end + buffer, count)]
}

/** The gap nearest to a height, as the position of the row below it. */
export const gapAt = (offsets: Offsets, y: number) =>
  bisect(offsets.length - 1, (position) => (topOf(offsets, position) + topOf(offsets, position + 1)) / 2 > y)
