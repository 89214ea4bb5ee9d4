/*
 * Drives the loading overlay through `globalLoading` and reads what it displays. The tests of
 * delays and timeouts use fake timers and move the clock by hand. Those with real key presses and
 * clicks switch back to real timers first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h, nextTick } from 'vue'
import { message } from '@/foundation/page/feedback'
import { confirmQuit } from '@/foundation/page/loss-question'
import Loading from './Loading.vue'
import { globalLoading } from './loading'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * Returns a function that gives the displayed text, or undefined while the overlay is hidden. The
 * mask is looked up once, so it has to be in the page from the start, also when it is hidden.
 */
function showOverlay() {
  const { container } = render(Loading)
  const mask = container.querySelector<HTMLElement>('.rpa-loading-mask')
  return async () => {
    await nextTick()
    // The fade-out animation never ends with fake timers, so the overlay counts as hidden as soon as it
    // begins to fade out.
    return mask?.classList.contains('loading-fade-leave-active') || mask?.style.display === 'none'
      ? undefined
      : mask?.textContent?.trim()
  }
}

test('500 ms after the last operation has ended, the loading overlay is hidden', async () => {
  const getOverlayText = showOverlay()
  expect(await getOverlayText()).toBeUndefined()
  globalLoading.open()
  expect(await getOverlayText()).toBe('Loading...')
  globalLoading.close()
  // One millisecond before the overlay would be hidden, a new operation starts. It must cancel the
  // pending hiding, so the overlay is still there 10 seconds later.
  vi.advanceTimersByTime(499)
  globalLoading.open({ msg: 'Saving' })
  vi.advanceTimersByTime(10_000)
  expect(await getOverlayText()).toBe('Saving...')
  globalLoading.close()
  vi.advanceTimersByTime(500)
  expect(await getOverlayText()).toBeUndefined()
})

test('if no code closes the loading overlay, the overlay disappears after its timeout', async () => {
  const getOverlayText = showOverlay()
  // Without a timeout, the default of 200 seconds applies. Each round checks the last millisecond
  // before the limit and then the limit itself.
  for (const [options, seconds] of [
    [{}, 200],
    [{ timeout: 5 }, 5],
  ] as const) {
    globalLoading.open(options)
    vi.advanceTimersByTime(seconds * 1000 - 1)
    expect(await getOverlayText()).toBe('Loading...')
    vi.advanceTimersByTime(1)
    expect(await getOverlayText()).toBeUndefined()
  }
  globalLoading.open({ timeout: 0 })
  vi.advanceTimersByTime(1_000_000)
  expect(await getOverlayText()).toBe('Loading...')
  // With `true`, the overlay is hidden without the delay of 500 ms, so the clock needn't move.
  globalLoading.close(true)
  expect(await getOverlayText()).toBeUndefined()
})

test('if the user clicks Quit in the loading overlay, the overlay disappears and exitCallback is called', async () => {
  const getOverlayText = showOverlay()
  const exitCallback = vi.fn()
  globalLoading.open({ exit: true, exitCallback })
  expect(await getOverlayText()).toContain('Quit')
  document.querySelector<HTMLElement>('.rpa-loading-mask button')?.click()
  // The callback doesn't run within the click itself, but has run by the time the overlay is seen
  // to be hidden.
  expect(exitCallback).not.toHaveBeenCalled()
  expect(await getOverlayText()).toBeUndefined()
  expect(exitCallback).toHaveBeenCalledOnce()
})

test("while the loading overlay is visible, Enter and Space don't press the button below the overlay", async () => {
  vi.useRealTimers()
  showOverlay()
  const onClick = vi.fn(() => globalLoading.open())
  render({ render: () => h('button', { onClick }, 'Publish') })
  await page.getByText('Publish').click()
  // The string ends with a space, so it presses Enter and then Space.
  await userEvent.keyboard('{Enter} ')
  expect(onClick).toHaveBeenCalledOnce()

  void message.error('Refused', 0)
  await page.getByText('Refused').click()
  globalLoading.close(true)
  // With the overlay gone, the button must react to keys again, which gives the second call.
  page.getByText('Publish').element().focus()
  await userEvent.keyboard('{Enter}')
  expect(onClick).toHaveBeenCalledTimes(2)
})

test('while the loading overlay is visible, the user can still cancel the dialog that asks whether to quit', async () => {
  vi.useRealTimers()
  showOverlay()
  globalLoading.open()
  // Cancel once by mouse and once by keyboard. The focus starts on Confirm, and Shift+Tab moves it
  // back to Cancel.
  for (const answer of [
    () => page.getByRole('button', { name: 'Cancel' }).click(),
    () => userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}'),
  ]) {
    const isAgreed = confirmQuit()
    await expect.element(page.getByRole('button', { name: 'Confirm' })).toHaveFocus()
    await answer()
    expect(await isAgreed).toBe(false)
    await expect.poll(() => page.getByRole('dialog').elements()).toHaveLength(0)
  }
  globalLoading.close(true)
})
