/*
 * Checks WindowButtons with the real platform module in an ordinary web browser. Spies watch the
 * three window operations, and each of the three buttons gets a click. Neither an operation nor
 * `closeFn` may be called.
 */
import { windowManager } from '@/foundation/platform/platform'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import WindowButtons from './WindowButtons.vue'

test('if the page runs in a web browser instead of Electron, clicks on the window buttons do nothing', () => {
  const operations = (['minimizeWindow', 'maximizeWindow', 'closeWindow'] as const).map((name) =>
    vi.spyOn(windowManager, name),
  )
  const closeFn = vi.fn()
  const screen = render(WindowButtons, { props: { minimize: true, maximize: true, close: true, closeFn } })
  const buttons = screen.getByRole('button').elements()
  expect(buttons).toHaveLength(3)
  for (const button of buttons) button.dispatchEvent(new MouseEvent('click'))
  for (const operation of [...operations, closeFn]) expect(operation).not.toHaveBeenCalled()
})
