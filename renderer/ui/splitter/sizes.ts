/** Pixels, or percent of the splitter's length. */
export type PanelSize = number | `${number}%`

export type Side = 'start' | 'end'

export interface PanelOptions {
  /** The size that its owner keeps; drags only report. */
  size?: PanelSize
  defaultSize?: PanelSize
  min?: PanelSize
  max?: PanelSize
  /** Which neighbouring bars may close the panel and open it again. */
  collapsible?: boolean | { start?: boolean; end?: boolean }
  resizable?: boolean
}

export interface SizedPanel extends PanelOptions {
  /** What the last drag has left it with, in pixels. */
  keptSize?: number
}

/** A panel in its place, all in pixels. */
export interface Panel {
  start: number
  size: number
  min: number
  max: number
  resizable: boolean
  collapsible: Record<Side, boolean>
}

export interface Bar {
  before: Panel
  after: Panel
  resizable: boolean
  startCollapsible: boolean
  endCollapsible: boolean
}

type PairSizes = [before: number, after: number]

export function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max)
}

function toShare(size: PanelSize, length: number): number {
  return typeof size === 'number' ? size / length : Number.parseFloat(size) / 100
}

function sum(shares: (number | undefined)[]): number {
  return shares.reduce<number>((total, share) => total + (share ?? 0), 0)
}

/** Shares that fill the splitter; panels without a size get what is free. */
function fillingShares(panels: SizedPanel[], length: number): number[] {
  const shares = panels.map(({ size, keptSize, defaultSize }) => {
    const known = size ?? keptSize ?? defaultSize
    return known === undefined ? undefined : toShare(known, length)
  })
  const known = sum(shares)
  const unknownCount = shares.filter((share) => share === undefined).length
  if (known <= 1 && unknownCount > 0) return shares.map((share) => share ?? (1 - known) / unknownCount)

  // What the user has dragged gives way to the sizes that owners keep.
  const yields = panels.map(({ size, keptSize }) => size === undefined && keptSize !== undefined)
  const yielding = sum(shares.filter((_share, index) => yields[index]))
  const fixed = known - yielding
  if (yielding > 0 && fixed < 1) {
    return shares.map((share = 0, index) => (yields[index] ? (share / yielding) * (1 - fixed) : share))
  }
  // Only closed panels are left, for instance when the open one was removed.
  if (known === 0) return shares.map(() => 1 / shares.length)
  return shares.map((share = 0) => share / known)
}

export function placePanels(panels: SizedPanel[], length: number): Panel[] {
  const shares = fillingShares(panels, length)
  let end = 0
  return panels.map(({ min = 0, max = length, resizable = true, collapsible = false }, index) => {
    const start = end
    const size = (shares[index] ?? 0) * length
    end += size
    const sides = typeof collapsible === 'object' ? collapsible : { start: collapsible, end: collapsible }
    return {
      start,
      size,
      min: toShare(min, length) * length,
      max: toShare(max, length) * length,
      resizable,
      collapsible: { start: sides.start ?? false, end: sides.end ?? false },
    }
  })
}

export function barsBetween(panels: Panel[]): Bar[] {
  return panels.slice(1).flatMap((after, index) => {
    const before = panels[index]
    return before ? [barBetween(before, after)] : []
  })
}

function barBetween(before: Panel, after: Panel): Bar {
  const canGrowFromClosed = (panel: Panel) => panel.size > 0 || !panel.min
  return {
    before,
    after,
    resizable: before.resizable && after.resizable && canGrowFromClosed(before) && canGrowFromClosed(after),
    startCollapsible:
      before.size > 0 && (before.collapsible.end || (after.collapsible.start && after.size === 0)),
    endCollapsible:
      after.size > 0 && (after.collapsible.start || (before.collapsible.end && before.size === 0)),
  }
}

/** Where a bar stands and how far it can go, in percent of the splitter's length. */
export function barPosition(
  { before, after }: Bar,
  length: number,
): { now: number; min: number; max: number } {
  const end = after.start + after.size
  return {
    now: (after.start / length) * 100,
    min: (Math.max(before.start + before.min, end - after.max) / length) * 100,
    max: (Math.min(before.start + before.max, end - after.min) / length) * 100,
  }
}

/** The bar that a drag moves: towards the start, one behind closed panels pushes the next open one instead. */
export function movingBar(pressed: number, offset: number, bars: Bar[]): number {
  if (offset >= 0) return pressed
  const open = bars
    .slice(0, pressed + 1)
    .findLastIndex(({ before, resizable }) => before.size > 0 && resizable)
  return open < 0 ? pressed : open
}

export function moveBar({ before, after }: Bar, offset: number): PairSizes {
  let moved = Math.max(offset, before.min - before.size)
  moved = Math.min(moved, after.size - after.min)
  moved = Math.min(moved, before.max - before.size)
  moved = Math.max(moved, after.size - after.max)
  // Minimums in pixels can ask for more than a small window has.
  moved = clamp(moved, -before.size, after.size)
  return [before.size + moved, after.size - moved]
}

/**
 * Closes the panel on the given side of a bar, or opens the closed one on the other side: at its
 * `remembered` size where that fits, else halfway.
 */
export function collapse({ before, after }: Bar, side: Side, remembered = 0): PairSizes {
  const [shrinking, growing] = side === 'start' ? [before, after] : [after, before]
  const total = before.size + after.size
  const grown = growing.size > 0 ? total : reopenedSize(growing, shrinking, total, remembered)
  return side === 'start' ? [total - grown, grown] : [grown, total - grown]
}

function reopenedSize(growing: Panel, shrinking: Panel, total: number, remembered: number): number {
  const fits = (size: number, { min, max }: Panel) => size >= min && size <= max
  if (remembered && fits(remembered, growing) && fits(total - remembered, shrinking)) return remembered
  const lower = Math.max(shrinking.min, total - growing.max)
  const upper = Math.min(shrinking.max, total - growing.min)
  // Limits that can't both be kept don't hold a panel closed.
  return upper < lower ? total / 2 : clamp((upper - lower) / 2, total - upper, total - lower)
}
