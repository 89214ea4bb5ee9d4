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

const place = (panels: SizedPanel[], length = 1000) => calculatePanelSizes(panels, length)
const sizesOf = (panels: SizedPanel[], length?: number) => place(panels, length).map(({ size }) => size)

function barOf(panels: SizedPanel[], index = 0) {
  const bar = createBarsBetweenPanels(place(panels))[index]
  if (!bar) throw new Error('There is no such bar')
  return bar
}

test.each<[string, SizedPanel[], number[]]>([
  ['share the room', [{}, {}], [500, 500]],
  ['share what others leave', [{ size: '30%' }, {}, {}], [300, 350, 350]],
  ['shrink when they ask for too much', [{ size: 600 }, { size: 600 }], [500, 500]],
  ['grow when nobody takes the rest', [{ size: 200 }, { size: 300 }], [400, 600]],
  ['get nothing when fixed sizes take all', [{ size: 1200 }, {}], [1000, 0]],
  ['that were dragged give way to those of a fixed size', [{ size: 40 }, { userSize: 760 }], [40, 960]],
  ['open when only closed ones are left', [{ size: 0 }], [1000]],
])('panels %s', (_name, panels, sizes) => {
  const placed = sizesOf(panels)
  sizes.forEach((size, index) => expect(placed[index]).toBeCloseTo(size))
})

test.each<[string, SizedPanel[], number, number[]]>([
  ['follows the pointer', [{}, {}], 50, [550, 450]],
  ['stops at the minimum behind it', [{}, { size: 120, min: 100 }], 50, [900, 100]],
  ['stops at the minimum before it', [{ size: 300, min: '20%' }, {}], -200, [200, 800]],
  ['stops at a maximum', [{ size: 300, max: 320 }, {}], 50, [320, 680]],
  ['stays inside when the minimums need more than there is', [{}, { min: 2000 }], 50, [0, 1000]],
])('a bar %s', (_name, panels, offset, sizes) => {
  expect(calculateSizesAfterDrag(barOf(panels), offset)).toEqual(sizes)
})

test('pushes the next open panel when the one before the bar is closed', () => {
  const bars = createBarsBetweenPanels(place([{ size: 300 }, { size: 0 }, { size: 700 }]))
  expect(findMovingBarIndex(1, -10, bars)).toBe(0)
  expect(findMovingBarIndex(1, 10, bars)).toBe(1)
})

test('does not drag a closed panel open to less than its minimum, but its button opens it', () => {
  const bar = barOf([{ size: 0, min: 100, collapsible: true }, { size: 1000 }])
  expect(bar).toMatchObject({ resizable: false, startCollapsible: false, endCollapsible: true })
})

test.each<[string, SizedPanel[], Side, number | undefined, number[]]>([
  ['closes the panel before the bar', [{ size: 300 }, { size: 700 }], 'start', undefined, [0, 1000]],
  ['closes the panel behind the bar', [{ size: 300 }, { size: 700 }], 'end', undefined, [1000, 0]],
  ['opens it at its former size', [{ size: 0 }, { size: 1000 }], 'end', 300, [300, 700]],
  ['opens it halfway when nothing is known', [{ size: 0 }, { size: 1000 }], 'end', undefined, [500, 500]],
  [
    'opens it halfway when its former size no longer fits',
    [{ size: 0, max: 200 }, { size: 1000 }],
    'end',
    300,
    [100, 900],
  ],
  [
    'keeps both minimums when it opens',
    [
      { size: 0, min: 400 },
      { size: 1000, min: 400 },
    ],
    'end',
    undefined,
    [400, 600],
  ],
])('the button %s', (_name, panels, side, remembered, sizes) => {
  expect(collapse(barOf(panels), side, remembered)).toEqual(sizes)
})
