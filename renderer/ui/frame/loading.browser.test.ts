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

function show() {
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

test('stays between two operations and goes 500 ms after the last', async () => {
  const text = show()
  expect(await text()).toBeUndefined()
  globalLoading.open()
  expect(await text()).toBe('Loading...')
  globalLoading.close()
  vi.advanceTimersByTime(499)
  globalLoading.open({ msg: 'Saving' })
  vi.advanceTimersByTime(10_000)
  expect(await text()).toBe('Saving...')
  globalLoading.close()
  vi.advanceTimersByTime(500)
  expect(await text()).toBeUndefined()
})

test('goes by itself when nobody closes it', async () => {
  const text = show()
  for (const [options, seconds] of [
    [{}, 200],
    [{ timeout: 5 }, 5],
  ] as const) {
    globalLoading.open(options)
    vi.advanceTimersByTime(seconds * 1000 - 1)
    expect(await text()).toBe('Loading...')
    vi.advanceTimersByTime(1)
    expect(await text()).toBeUndefined()
  }
  globalLoading.open({ timeout: 0 })
  vi.advanceTimersByTime(1_000_000)
  expect(await text()).toBe('Loading...')
  globalLoading.close(true)
  expect(await text()).toBeUndefined()
})

test('lets the user quit, and says so once the overlay has gone', async () => {
  const text = show()
  const exitCallback = vi.fn()
  globalLoading.open({ exit: true, exitCallback })
  expect(await text()).toContain('Quit')
  document.querySelector<HTMLElement>('.rpa-loading-mask button')?.click()
  expect(exitCallback).not.toHaveBeenCalled()
  expect(await text()).toBeUndefined()
  expect(exitCallback).toHaveBeenCalledOnce()
})

test('keeps the keys from the button under it, and lies under the toasts', async () => {
  vi.useRealTimers()
  show()
  const onClick = vi.fn(() => globalLoading.open())
  render({ render: () => h('button', { onClick }, 'Publish') })
  await page.getByText('Publish').click()
  await userEvent.keyboard('{Enter} ')
  expect(onClick).toHaveBeenCalledOnce()

  void message.error('Refused', 0)
  await page.getByText('Refused').click()
  globalLoading.close(true)
  page.getByText('Publish').element().focus()
  await userEvent.keyboard('{Enter}')
  expect(onClick).toHaveBeenCalledTimes(2)
})

test('a question of quitting is answered over the overlay, also by key', async () => {
  vi.useRealTimers()
  show()
  globalLoading.open()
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
