import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, ref } from 'vue'
import RpaEmpty from './RpaEmpty.vue'
import RpaErrorBoundary from './RpaErrorBoundary.vue'
import RpaSkeleton from './RpaSkeleton.vue'

test('if RpaEmpty has both an image property and an image slot, only the image of the property is shown', async () => {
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

test('the loading placeholder for a table with two columns has column widths of 40 and 60 percent', () => {
  const { container } = render(RpaSkeleton, { props: { pattern: 'table', rows: 3, columns: 2 } })
  const rows = Array.from(container.querySelectorAll('.rpa-skeleton__row'))
  expect(rows).toHaveLength(4)
  const [first, second] = Array.from(rows[1]?.children ?? [], (cell) => cell.getBoundingClientRect().width)
  expect(second).toBeCloseTo(((first ?? 0) / 40) * 60)
})

test('after an error in a component, the Retry button of the error boundary restarts the component', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const handleErrorInParent = vi.fn()
  const onError = vi.fn()
  const Counter = defineComponent(() => {
    const count = ref(0)
    return () => {
      if (count.value === 2) throw new Error('Two is too many')
      return h('button', { onClick: () => count.value++ }, `Count ${count.value}`)
    }
  })
  const screen = render({
    errorCaptured: handleErrorInParent,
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
  expect(handleErrorInParent).not.toHaveBeenCalled()
  await expect.element(screen.getByText('Menu')).toBeVisible()
})

test('if the fallback of an error boundary throws an error, the parent component receives this error', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const handleErrorInParent = vi.fn(() => false)
  const createFailingComponent = (text: string) => () => {
    throw new Error(text)
  }
  render({
    errorCaptured: handleErrorInParent,
    render: () =>
      h(RpaErrorBoundary, null, {
        default: () => h(createFailingComponent('content')),
        fallback: () => h(createFailingComponent('fallback')),
      }),
  })
  await expect
    .poll(() => handleErrorInParent.mock.calls)
    .toEqual([[new Error('fallback'), null, expect.any(String)]])
})
