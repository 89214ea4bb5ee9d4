/*
 * Checks the size arithmetic of the splitter without rendering anything. Panel options become
 * pixel panels, neighbouring panels are joined into a bar, and the bar is then dragged or
 * collapsed. The splitter is 1000 px long throughout, so a share of 0.3 reads as 300 px. No state
 * survives a test, because each one builds its panels from plain options.
 */
import { expect, test } from 'vitest'
import {
  createBarsBetweenPanels,
  collapse,
  calculateSizesAfterDrag,
  findMovingBarIndex,
  calculatePanelSizes,
  type Side,
  type SizedPanel,
} from './sizes'

const arrangePanels = (panels: SizedPanel[], length = 1000) => calculatePanelSizes(panels, length)
const sizesOf = (panels: SizedPanel[], length?: number) =>
  arrangePanels(panels, length).map(({ size }) => size)

/**
 * Throws if there is no bar at the index, so that a wrong table row fails here and not later
 * inside the tested function.
 */
function barOf(panels: SizedPanel[], index = 0) {
  const bar = createBarsBetweenPanels(arrangePanels(panels))[index]
  if (!bar) throw new Error('There is no such bar')
  return bar
}

// Two rows show the scaling. The sizes 200 and 300 fill only half of the splitter, so both are
// divided by 0.5. In the row with `userSize`, the 40 px stay fixed, and only the resized panel
// grows from 760 to 960.
test.each<[string, SizedPanel[], number[]]>([
  ['no panel has a size', [{}, {}], [500, 500]],
  ['only one of the panels has a size', [{ size: '30%' }, {}, {}], [300, 350, 350]],
  ['the panels need more space than available', [{ size: 600 }, { size: 600 }], [500, 500]],
  ['the panels need less space than available', [{ size: 200 }, { size: 300 }], [400, 600]],
  ['one panel is larger than the splitter', [{ size: 1200 }, {}], [1000, 0]],
  [
    'one panel has a fixed size and the user has resized the other',
    [{ size: 40 }, { userSize: 760 }],
    [40, 960],
  ],
  ['all panels are collapsed', [{ size: 0 }], [1000]],
])('calculatePanelSizes returns sizes that fill the whole splitter if %s', (_name, panels, sizes) => {
  const actualSizes = sizesOf(panels)
  // The sizes pass through fractions of the length, so rounding errors are possible.
  sizes.forEach((size, index) => expect(actualSizes[index]).toBeCloseTo(size))
})

// In the last row, both panels start with 500 px. The minimum of 2000 would push the bar by 500 -
// 2000 = -1500 px, but the other limits stop it at -500, where the first panel is empty.
test.each<[string, SizedPanel[], number, number[]]>([
  ['no size limit', [{}, {}], 50, [550, 450]],
  ['a minimum size after the bar', [{}, { size: 120, min: 100 }], 50, [900, 100]],
  ['a minimum size before the bar', [{ size: 300, min: '20%' }, {}], -200, [200, 800]],
  ['a maximum size before the bar', [{ size: 300, max: 320 }, {}], 50, [320, 680]],
  ['a minimum size larger than the splitter', [{}, { min: 2000 }], 50, [0, 1000]],
])(
  'with %s, calculateSizesAfterDrag moves the bar only as far as the panel sizes allow',
  (_name, panels, offset, sizes) => {
    expect(calculateSizesAfterDrag(barOf(panels), offset)).toEqual(sizes)
  },
)

test("a collapsed panel can't shrink, so dragging its right bar to the left moves its left bar instead", () => {
  const bars = createBarsBetweenPanels(arrangePanels([{ size: 300 }, { size: 0 }, { size: 700 }]))
  expect(findMovingBarIndex(1, -10, bars)).toBe(0)
  expect(findMovingBarIndex(1, 10, bars)).toBe(1)
})

test('a collapsed panel with a minimum size can be opened only by a button, not by dragging its bar', () => {
  const bar = barOf([{ size: 0, min: 100, collapsible: true }, { size: 1000 }])
  expect(bar).toMatchObject({ resizable: false, startCollapsible: false, endCollapsible: true })
})

// With the maximum of 200, the remembered 300 doesn't fit. The panel may then get 0 to 200 px, and
// it receives half of that range.
test.each<[string, SizedPanel[], Side, number | undefined, number[]]>([
  ['the panel before the bar is collapsed', [{ size: 300 }, { size: 700 }], 'start', undefined, [0, 1000]],
  ['the panel after the bar is collapsed', [{ size: 300 }, { size: 700 }], 'end', undefined, [1000, 0]],
  ['a panel is reopened with its previous size', [{ size: 0 }, { size: 1000 }], 'end', 300, [300, 700]],
  [
    'a panel without a previous size is reopened to half of the space',
    [{ size: 0 }, { size: 1000 }],
    'end',
    undefined,
    [500, 500],
  ],
  [
    'the previous size of a reopened panel is larger than its maximum',
    [{ size: 0, max: 200 }, { size: 1000 }],
    'end',
    300,
    [100, 900],
  ],
  [
    'a panel is reopened and both panels have a minimum size',
    [
      { size: 0, min: 400 },
      { size: 1000, min: 400 },
    ],
    'end',
    undefined,
    [400, 600],
  ],
])(
  'if %s, collapse() returns two panel sizes that fill the same space as before',
  (_name, panels, side, remembered, sizes) => {
    expect(collapse(barOf(panels), side, remembered)).toEqual(sizes)
  },
)
