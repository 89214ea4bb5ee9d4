import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { nextTick } from 'vue'
import Loading from './Loading.vue'
import { globalLoading } from './loading'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function show() {
  const { container } = render(Loading)
  const mask = container.querySelector<HTMLElement>('.rpa-loading-mask')
  return async () => {
    await nextTick()
    // The fade takes its time from frames, which stand still here; what counts is whether it is to be seen.
    return mask?.classList.contains('loading-fade-leave-active') || mask?.style.display === 'none'
      ? undefined
      : mask?.textContent?.trim()
  }
}

it('stays between two operations and goes 500 ms after the last', async () => {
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

it('goes by itself when nobody closes it', async () => {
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

it('lets the user quit, and says so once the overlay has gone', async () => {
  const text = show()
  const exitCallback = vi.fn()
  globalLoading.open({ exit: true, exitCallback })
  expect(await text()).toContain('Quit')
  document.querySelector<HTMLElement>('.rpa-loading-mask button')?.click()
  expect(exitCallback).not.toHaveBeenCalled()
  expect(await text()).toBeUndefined()
  expect(exitCallback).toHaveBeenCalledOnce()
})
