/** Size of a panel, in pixels or in percent of the splitter's length. */
export type PanelSize = number | `${number}%`

export type Side = 'start' | 'end'

export interface PanelOptions {
  /**
   * Size that the parent controls. When the user drags a bar, the splitter only emits an event, and the
   * parent has to update this property.
   */
  size?: PanelSize
  defaultSize?: PanelSize
  min?: PanelSize
  max?: PanelSize
  /**
   * Whether the user can collapse this panel: with the button on the bar before the panel (`start`), on the
   * bar after the panel (`end`), or on both bars.
   */
  collapsible?: boolean | { start?: boolean; end?: boolean }
  resizable?: boolean
}

export interface SizedPanel extends PanelOptions {
  /** Size of the panel in pixels after the user has dragged a bar or collapsed a panel. */
  userSize?: number
}

/** Position, size and limits of a panel, all in pixels. */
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

/**
 * Returns the share of each panel in the splitter's length, such as 0.25. All shares add up to 1. Panels
 * without a size divide the free space equally.
 */
function fillingShares(panels: SizedPanel[], length: number): number[] {
  const shares = panels.map(({ size, userSize, defaultSize }) => {
    const known = size ?? userSize ?? defaultSize
    return known === undefined ? undefined : toShare(known, length)
  })
  const known = sum(shares)
  const unknownCount = shares.filter((share) => share === undefined).length
  if (known <= 1 && unknownCount > 0) return shares.map((share) => share ?? (1 - known) / unknownCount)

  // If the sizes of the panels don't fill the splitter exactly, change only the panels that the user has
  // resized. Sizes that the parent has set stay the same.
  const canAdapt = panels.map(({ size, userSize }) => size === undefined && userSize !== undefined)
  const adaptable = sum(shares.filter((_share, index) => canAdapt[index]))
  const fixed = known - adaptable
  if (adaptable > 0 && fixed < 1) {
    return shares.map((share = 0, index) => (canAdapt[index] ? (share / adaptable) * (1 - fixed) : share))
  }
  // If all panels are collapsed, for instance because the only open panel was removed, show all panels with
  // the same size.
  if (known === 0) return shares.map(() => 1 / shares.length)
  return shares.map((share = 0) => share / known)
}

export function calculatePanelSizes(panels: SizedPanel[], splitterLength: number): Panel[] {
  const shares = fillingShares(panels, splitterLength)
  let end = 0
  return panels.map(({ min = 0, max = splitterLength, resizable = true, collapsible = false }, index) => {
    const start = end
    const size = (shares[index] ?? 0) * splitterLength
    end += size
    const sides = typeof collapsible === 'object' ? collapsible : { start: collapsible, end: collapsible }
    return {
      start,
      size,
      min: toShare(min, splitterLength) * splitterLength,
      max: toShare(max, splitterLength) * splitterLength,
      resizable,
      collapsible: { start: sides.start ?? false, end: sides.end ?? false },
    }
  })
}

export function createBarsBetweenPanels(panels: Panel[]): Bar[] {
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

/** Returns the position and the limits of a bar, in percent of the splitter's length. */
export function getBarPosition(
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

/**
 * Returns the index of the bar that moves when the user drags a bar. Usually, this is the dragged bar itself.
 * If it can't move towards the start, because the panels before it are collapsed, the nearest bar before it
 * that can still move is moved instead.
 */
export function findMovingBarIndex(draggedBarIndex: number, dragOffset: number, bars: Bar[]): number {
  if (dragOffset >= 0) return draggedBarIndex
  const open = bars
    .slice(0, draggedBarIndex + 1)
    .findLastIndex(({ before, resizable }) => before.size > 0 && resizable)
  return open < 0 ? draggedBarIndex : open
}

export function calculateSizesAfterDrag({ before, after }: Bar, offset: number): PairSizes {
  let moved = Math.max(offset, before.min - before.size)
  moved = Math.min(moved, after.size - after.min)
  moved = Math.min(moved, before.max - before.size)
  moved = Math.max(moved, after.size - after.max)
  // In a small window, the minimum sizes may be larger than the available space. Then ignore them, so that no
  // panel gets a negative size.
  moved = clamp(moved, -before.size, after.size)
  return [before.size + moved, after.size - moved]
}

/**
 * Returns the new sizes of the two panels beside a bar after the user has clicked one of the bar's collapse
 * buttons. The panel on `side` is collapsed. But if the other panel is already collapsed, that panel is
 * opened again, if possible with its `remembered` size.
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
  // If the minimum and maximum sizes of the two panels contradict each other, give each panel half of the
  // space, so that the collapsed panel can still be opened.
  return upper < lower ? total / 2 : clamp((upper - lower) / 2, total - upper, total - lower)
}
