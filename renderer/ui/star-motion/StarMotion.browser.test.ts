/*
 * Mounts the component in a real browser and checks its canvas by pixels while mounted and by
 * calls of clearRect afterwards.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import StarMotion from './StarMotion.vue'

test('the star animation draws on its canvas until the component is unmounted', async () => {
  const clear = vi.spyOn(CanvasRenderingContext2D.prototype, 'clearRect')
  const { container, unmount } = render(StarMotion)
  const canvas = container.querySelector('canvas')
  await expect
    .poll(() =>
      canvas
        ?.getContext('2d')
        ?.getImageData(0, 0, 800, 600)
        .data.some((value) => value > 0),
    )
    .toBe(true)

  await unmount()
  // Forget the calls from before the unmount, so that only a frame drawn during the following 100
  // ms fails the test.
  clear.mockClear()
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(clear).not.toHaveBeenCalled()
})
