import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, ref } from 'vue'
import RpaEmpty from './RpaEmpty.vue'
import RpaErrorBoundary from './RpaErrorBoundary.vue'
import RpaSkeleton from './RpaSkeleton.vue'

test('shows the given picture before the slot, and a footer only when there is something in it', async () => {
  const slots = { image: () => 'Picture of the slot' }
  const image = '/icons/icon.png'
  const screen = render(RpaEmpty, { props: { image }, slots })
  await expect.element(screen.getByText('No data')).toBeVisible()
  expect(screen.container.querySelector('.rpa-empty__image')).toHaveAttribute('src', image)
  expect(screen.container.textContent).not.toContain('Picture of the slot')
  expect(screen.container.querySelector('.rpa-empty__footer')).toBeNull()

  const onAction = vi.fn()
  const withAction = render(RpaEmpty, { props: { actionText: 'New robot', onAction } })
  await withAction.getByRole('button', { name: 'New robot' }).click()
  expect(onAction).toHaveBeenCalledTimes(1)
})

test('draws the table shape as wide as its columns', () => {
  const { container } = render(RpaSkeleton, { props: { pattern: 'table', rows: 3, columns: 2 } })
  const rows = Array.from(container.querySelectorAll('.rpa-skeleton__row'))
  expect(rows).toHaveLength(4)
  const [first, second] = Array.from(rows[1]?.children ?? [], (cell) => cell.getBoundingClientRect().width)
  expect(second).toBeCloseTo(((first ?? 0) / 40) * 60)
})

test('catches what fails in it, and starts it from scratch on retry', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const outer = vi.fn()
  const onError = vi.fn()
  const Counter = defineComponent(() => {
    const count = ref(0)
    return () => {
      if (count.value === 2) throw new Error('Two is too many')
      return h('button', { onClick: () => count.value++ }, `Count ${count.value}`)
    }
  })
  const screen = render({
    errorCaptured: outer,
    render: () => h('div', ['Menu', h(RpaErrorBoundary, { title: '', onError }, () => h(Counter))]),
  })
  for (const round of [1, 2]) {
    const counter = screen.getByRole('button', { name: 'Count' })
    await expect.element(counter).toHaveTextContent('Count 0')
    await counter.click()
    await counter.click()
    await expect.element(screen.getByRole('alert')).toBeVisible()
    expect(onError).toHaveBeenCalledTimes(round)
    // A title that is an empty string stays empty. Only a missing title is replaced by a default text.
    expect(screen.container.querySelector('.rpa-error-boundary__title')).toHaveTextContent(/^$/)
    await screen.getByRole('button', { name: 'Retry' }).click()
  }
  expect(outer).not.toHaveBeenCalled()
  await expect.element(screen.getByText('Menu')).toBeVisible()
})

test('lets the errors of its fallback travel on', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const outer = vi.fn(() => false)
  const broken = (text: string) => () => {
    throw new Error(text)
  }
  render({
    errorCaptured: outer,
    render: () =>
      h(RpaErrorBoundary, null, {
        default: () => h(broken('content')),
        fallback: () => h(broken('fallback')),
      }),
  })
  await expect.poll(() => outer.mock.calls).toEqual([[new Error('fallback'), null, expect.any(String)]])
})
