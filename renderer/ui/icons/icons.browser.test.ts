import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { h } from 'vue'
import IconButton from './IconButton.vue'
import RIcon from './RIcon.vue'

const shown = (container: Element) => container.querySelector('use')?.getAttribute('href')

test('falls back to the default for a name that no icon has, and finds its way back', async () => {
  const props: InstanceType<typeof RIcon>['$props'] = { name: 'no-such-icon' }
  const { container, rerender } = render(RIcon, { props })
  await vi.waitFor(() => expect(shown(container)).toBe('#atom-default'))
  await rerender({ name: 'close' })
  expect(shown(container)).toBe('#close')
  await rerender({ name: 'neither', defaultName: 'robot' })
  await vi.waitFor(() => expect(shown(container)).toBe('#robot'))
})

test.each(['avatar-medical-87', 'avatar-comp-18', 'dark-market-illustration-2', 'joined'])(
  'brings %s when it is shown first',
  async (name) => {
    expect(document.getElementById(name)).toBeNull()
    const { container } = render(RIcon, { props: { name } })
    await vi.waitFor(() => expect(document.getElementById(name)).not.toBeNull())
    await new Promise((resolve) => setTimeout(resolve, 150))
    expect(shown(container)).toBe(`#${name}`)
  },
)

test.each([
  [{}, 14, 14],
  [{ size: '24' }, 24, 24],
  [{ size: '24px', width: '32px' }, 32, 24],
])('sizes an icon with %o', (size, width, height) => {
  const { container } = render(RIcon, { props: { name: 'close', ...size } })
  expect(container.querySelector('svg')?.getBoundingClientRect()).toMatchObject({ width, height })
})

test('takes no clicks while disabled or loading, by mouse or keyboard', async () => {
  const onClick = vi.fn()
  const props: InstanceType<typeof IconButton>['$props'] = { name: 'close', title: 'Close it', onClick }
  const screen = render(IconButton, { props })
  const button = screen.getByRole('button', { name: 'Close it' })
  const press = () => {
    button.element().dispatchEvent(new MouseEvent('click'))
    button.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }))
  }
  press()
  expect(onClick).toHaveBeenCalledTimes(2)
  await button.hover()
  await expect.element(screen.getByRole('tooltip')).toBeVisible()

  await screen.rerender({ loading: true })
  expect(shown(screen.container)).toBe('#loading')
  press()
  await screen.rerender({ loading: false, disabled: true })
  press()
  expect(onClick).toHaveBeenCalledTimes(2)
  await expect.element(screen.getByRole('tooltip')).not.toBeInTheDocument()

  // Move the pointer away from the button while the button is disabled.
  await button.unhover()
  await screen.rerender({ disabled: false })
  expect(button.element().className).not.toContain('tooltip-open')
})

test('a tip that was taken away under the pointer does not come back when that has left', async () => {
  const screen = render(IconButton, { props: { name: 'close', title: 'Close it' } })
  const button = screen.getByRole('button')
  await button.hover()
  await expect.element(screen.getByRole('tooltip')).toBeVisible()
  await screen.rerender({ title: undefined })
  await button.unhover()
  await screen.rerender({ title: 'Close it' })
  expect(button.element().className).not.toContain('tooltip-open')
})

test('the tip of a button takes no click from the button above', async () => {
  const onClick = vi.fn()
  const screen = render(() =>
    h('div', { style: 'display: grid; justify-items: start; gap: 8px; padding-top: 60px' }, [
      h(IconButton, { name: 'close', title: 'Upper', onClick }),
      h(IconButton, { name: 'close', title: 'Lower' }),
    ]),
  )
  await screen.getByRole('button', { name: 'Lower' }).hover()
  await expect.element(screen.getByRole('tooltip')).toBeVisible()
  const { x, y } = screen.getByRole('button', { name: 'Upper' }).element().getBoundingClientRect()
  document.elementFromPoint(x + 8, y + 8)?.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect(onClick).toHaveBeenCalledOnce()
})
