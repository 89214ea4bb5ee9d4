/*
 * Renders the icon components in a browser and checks the picture, its size, the clicks and the
 * tooltip. The picture is read from the reference of the `use` element, which points to a symbol
 * in the sprite that the whole page shares. Files added to this sprite stay there for later tests,
 * so the order of tests and the choice of names matter.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { h } from 'vue'
import IconButton from './IconButton.vue'
import RIcon from './RIcon.vue'

const getShownIcon = (container: Element) => container.querySelector('use')?.getAttribute('href')

test('if no icon has the given name, RIcon shows the default icon', async () => {
  const props: InstanceType<typeof RIcon>['$props'] = { name: 'no-such-icon' }
  const { container, rerender } = render(RIcon, { props })
  await vi.waitFor(() => expect(getShownIcon(container)).toBe('#atom-default'))
  // An ordinary icon is already in the page, so its reference is expected at once, without
  // waiting.
  await rerender({ name: 'close' })
  expect(getShownIcon(container)).toBe('#close')
  await rerender({ name: 'neither', defaultName: 'robot' })
  await vi.waitFor(() => expect(getShownIcon(container)).toBe('#robot'))
})

// The names lead to four different files: `avatar-medical-87` to `avatars/medical.svg`, `joined`
// to `illustrations/joined.svg`. Two names from one file would break the first check, because the
// earlier case would have loaded both pictures.
test.each(['avatar-medical-87', 'avatar-comp-18', 'dark-market-illustration-2', 'joined'])(
  'RIcon loads the image %s only when the image is shown for the first time',
  async (name) => {
    expect(document.getElementById(name)).toBeNull()
    const { container } = render(RIcon, { props: { name } })
    await vi.waitFor(() => expect(document.getElementById(name)).not.toBeNull())
    // Gives a late switch to another icon time to happen before the reference is checked.
    await new Promise((resolve) => setTimeout(resolve, 150))
    expect(getShownIcon(container)).toBe(`#${name}`)
  },
)

// A size counts as pixels with or without the unit, and `width` overrides only the horizontal
// size.
test.each([
  [{}, 14, 14],
  [{ size: '24' }, 24, 24],
  [{ size: '24px', width: '32px' }, 32, 24],
])('for the size properties %j, RIcon is %i px wide and %i px high', (size, width, height) => {
  const { container } = render(RIcon, { props: { name: 'close', ...size } })
  expect(container.querySelector('svg')?.getBoundingClientRect()).toMatchObject({ width, height })
})

test('if an icon button is disabled or loading, clicks and the Enter key have no effect', async () => {
  const onClick = vi.fn()
  const props: InstanceType<typeof IconButton>['$props'] = { name: 'close', title: 'Close it', onClick }
  const screen = render(IconButton, { props })
  const button = screen.getByRole('button', { name: 'Close it' })
  // Dispatches the events on the element itself, so that the attempt is the same in each state of
  // the button. Each call makes one click and one Enter, hence two calls of the handler.
  const press = () => {
    button.element().dispatchEvent(new MouseEvent('click'))
    button.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }))
  }
  press()
  expect(onClick).toHaveBeenCalledTimes(2)
  await button.hover()
  await expect.element(screen.getByRole('tooltip')).toBeVisible()

  await screen.rerender({ loading: true })
  expect(getShownIcon(screen.container)).toBe('#loading')
  press()
  await screen.rerender({ loading: false, disabled: true })
  press()
  // Still the two calls from the first press; the presses while loading and while disabled added
  // none.
  expect(onClick).toHaveBeenCalledTimes(2)
  // The pointer is still over the button here, so disabling alone has to close the tooltip.
  await expect.element(screen.getByRole('tooltip')).not.toBeInTheDocument()

  // Move the pointer away from the button while the button is disabled.
  await button.unhover()
  // A button that missed the pointer leaving would open its tooltip now, with the pointer
  // elsewhere.
  await screen.rerender({ disabled: false })
  expect(button.element().className).not.toContain('tooltip-open')
})

test("if the mouse pointer has left an icon button, changing its title property doesn't open the tooltip", async () => {
  const screen = render(IconButton, { props: { name: 'close', title: 'Close it' } })
  const button = screen.getByRole('button')
  await button.hover()
  await expect.element(screen.getByRole('tooltip')).toBeVisible()
  // Without a title there is no tooltip to close when the pointer leaves, so a remembered hover
  // would show up only when the title returns.
  await screen.rerender({ title: undefined })
  await button.unhover()
  await screen.rerender({ title: 'Close it' })
  expect(button.element().className).not.toContain('tooltip-open')
})

test("the tooltip of an icon button doesn't block clicks on a button behind the tooltip", async () => {
  const onClick = vi.fn()
  // The buttons stand 8 pixels apart, so the tooltip above the lower one covers the upper one. The
  // padding leaves room for it to open upwards.
  const screen = render(() =>
    h('div', { style: 'display: grid; justify-items: start; gap: 8px; padding-top: 60px' }, [
      h(IconButton, { name: 'close', title: 'Upper', onClick }),
      h(IconButton, { name: 'close', title: 'Lower' }),
    ]),
  )
  await screen.getByRole('button', { name: 'Lower' }).hover()
  await expect.element(screen.getByRole('tooltip')).toBeVisible()
  const { x, y } = screen.getByRole('button', { name: 'Upper' }).element().getBoundingClientRect()
  // Hits whatever would receive the pointer 8 pixels inside the upper button, which is the tooltip
  // if that catches clicks. The event has to bubble, since the point may lie on the picture inside
  // the button.
  document.elementFromPoint(x + 8, y + 8)?.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect(onClick).toHaveBeenCalledOnce()
})
