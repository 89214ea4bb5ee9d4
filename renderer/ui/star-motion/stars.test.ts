/*
 * Checks the fading and the restart of a single star, with fixed values in place of its random
 * ones.
 */
import { expect, test } from 'vitest'
import { createStars, moveStarByOneFrame, type StarField } from './stars'

const field: StarField = { count: 1, speed: [0.3, 0.8], size: [0.5, 1.7] }
const area = { width: 800, height: 600 }

function moved(y: number) {
  const [star] = createStars(field, area)
  if (!star) throw new Error('There is no star')
  Object.assign(star, { y, speed: 1, opacity: 0.9 })
  moveStarByOneFrame(star, field, area)
  return star
}

test('moveStarByOneFrame reduces the opacity of a star that is close to the top edge', () => {
  // The star moves to 60, half of the fade band of 600 * 0.2 = 120, so 0.9 is halved.
  expect(moved(61).currentOpacity).toBeCloseTo(0.45)
})

test('if a star has left the area at the top, moveStarByOneFrame moves the star to the bottom', () => {
  // The step leads to -10.5, just past the restart line at -10.
  const { y } = moved(-9.5)
  expect(y).toBeGreaterThanOrEqual(600)
  expect(y).toBeLessThan(620)
})
