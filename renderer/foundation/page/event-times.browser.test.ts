/*
 * Sets the clock back ten minutes between rendering and clicking. The click bubbles from the
 * button to the div, and both handlers have to run.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { h } from 'vue'
import './event-times'

test("if the computer's clock is set back, buttons still react to clicks", () => {
  const press = vi.fn()
  const { container } = render(() => h('div', { onClick: press }, h('button', { onClick: press })))
  const setBack = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 600_000)
  container.querySelector('button')?.click()
  setBack.mockRestore()
  expect(press).toHaveBeenCalledTimes(2)
})
