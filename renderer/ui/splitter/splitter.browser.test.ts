/*
 * Runs the splitter in a real browser and operates it with the mouse and the keyboard. Each result
 * is read from the rendered panel sizes, from the emitted events, or from both. Most tests first
 * wait for the initial sizes, because the splitter knows its length only after a resize observer
 * has reported it. Afterwards they change the refs that `show` returns, as a parent component
 * would, or they drag a bar.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import type { PanelOptions } from './sizes'
import { Splitter } from './splitter'

/** Renders a splitter that is 400 px long and has one panel for each entry. */
function show(panels: PanelOptions[], props: { layout?: 'horizontal' | 'vertical'; lazy?: boolean } = {}) {
  // The options and the length are refs that are read while rendering, so a test can assign new
  // values later and the splitter is rendered again.
  const shownPanels = ref(panels)
  const length = ref('400px')
  const calls: [name: string, sizes: number[]][] = []
  // Sizes are rounded because they are calculated from fractions and mouse positions. All events
  // go into one list, so that tests can also check their order.
  const record = (name: string) => (sizes: number[]) => void calls.push([name, sizes.map(Math.round)])
  const screen = render(
    defineComponent(
      () => () =>
        h('div', { style: { width: length.value, height: length.value } }, [
          h(
            Splitter,
            {
              ...props,
              onResizeStart: record('start'),
              onResize: record('resize'),
              onResizeEnd: record('end'),
            },
            () =>
              shownPanels.value.map((options, index) => h(Splitter.Panel, options, () => `Panel ${index}`)),
          ),
        ]),
    ),
  )
  const { container } = screen
  const side = props.layout === 'vertical' ? 'height' : 'width'
  const sizes = () =>
    Array.from(container.querySelectorAll('.splitter-panel'), (panel) =>
      Math.round(panel.getBoundingClientRect()[side]),
    )
  // Drags the bar from its centre by `x` and `y` pixels. The target is given relative to the root
  // element, which matches the coordinates of the bounding box as long as the page isn't scrolled.
  const drag = (bar: number, x: number, y: number) => {
    const dragger = container.querySelectorAll('.splitter-bar-dragger')[bar]
    if (!dragger) throw new Error('There is no such bar')
    const box = dragger.getBoundingClientRect()
    const start = { x: box.width / 2, y: box.height / 2 }
    const target = { x: box.x + start.x + x, y: box.y + start.y + y }
    return userEvent.dragAndDrop(dragger, document.documentElement, {
      sourcePosition: start,
      targetPosition: target,
    })
  }
  return { screen, shownPanels, length, calls, sizes, drag }
}

test.each([
  ['horizontal', 60, 0],
  ['vertical', 0, 60],
] as const)(
  'if the user drags the bar of a %s splitter by 60 px, the sizes of both panels change by 60 px',
  async (layout, x, y) => {
    const { sizes, drag, calls, screen } = show([{ defaultSize: 100 }, {}], { layout })
    await expect.poll(sizes).toEqual([100, 300])
    await drag(0, x, y)
    await expect.poll(sizes).toEqual([160, 240])
    expect(calls[0]).toEqual(['start', [100, 300]])
    // The number of `resize` events depends on how many mouse moves the browser sends, so only the
    // last one is compared.
    expect(calls.at(-2)).toEqual(['resize', [160, 240]])
    expect(calls.at(-1)).toEqual(['end', [160, 240]])
    expect(screen.container.querySelector('.splitter-mask')).toBeNull()
  },
)

test('a splitter with the option lazy resizes its panels only when the user releases the bar', async () => {
  const { sizes, drag, calls } = show([{ min: 150 }, {}], { lazy: true })
  await expect.poll(sizes).toEqual([200, 200])
  await drag(0, -100, 0)
  await expect.poll(sizes).toEqual([150, 250])
  // The complete list is compared here, because a lazy splitter must not report sizes in between.
  // The drag by -100 px stops at the minimum of 150.
  expect(calls).toEqual([
    ['start', [200, 200]],
    ['resize', [150, 250]],
    ['end', [150, 250]],
  ])
})

test('if the parent component controls the panel size, dragging the bar emits events but resizes nothing', async () => {
  const { sizes, drag, calls, shownPanels } = show([{ size: 100 }, {}])
  await expect.poll(sizes).toEqual([100, 300])
  await drag(0, 50, 0)
  expect(calls.at(-1)).toEqual(['end', [150, 250]])
  // The splitter has stored 150 and 250 as user sizes, but `size` takes precedence. The first
  // panel keeps 100 px, and the second is stretched from 250 to 300 to fill the rest.
  expect(sizes()).toEqual([100, 300])
  shownPanels.value = [{ size: 150 }, {}]
  await expect.poll(sizes).toEqual([150, 250])
})

test('the arrow keys move the bar of a splitter, and Enter collapses or reopens a panel', async () => {
  const { sizes, screen } = show([{ defaultSize: 100, collapsible: true }, {}])
  const bar = screen.getByRole('separator')
  // Wait until the splitter has measured its length. Before that, keys can't move its bars.
  await expect.element(bar).toHaveAttribute('aria-valuenow', '25')
  bar.element().focus()
  // Two steps to the right and one to the left leave a single step of 16 px. The bar is then at
  // 116 / 400 = 29 %.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowLeft}')
  await expect.poll(sizes).toEqual([116, 284])
  await expect.element(bar).toHaveAttribute('aria-valuenow', '29')
  await userEvent.keyboard('{Enter}')
  await expect.poll(sizes).toEqual([0, 400])
  // The panel returns to its size before the collapse. Without that stored size, it would get half
  // of the space, 200 px.
  await userEvent.keyboard('{Enter}')
  await expect.poll(sizes).toEqual([116, 284])
})

test('if the width of a splitter changes, its panels keep their proportions', async () => {
  const { sizes, length, drag, screen } = show([{}, {}])
  await expect.poll(sizes).toEqual([200, 200])
  await drag(0, -100, 0)
  await expect.poll(sizes).toEqual([100, 300])
  length.value = '0px'
  // Wait until the width is really 0. Otherwise Vue would combine both changes into one update,
  // and the splitter would never be hidden. While it is hidden, it must keep its last length.
  await expect.poll(() => screen.container.querySelector('.splitter')?.clientWidth).toBe(0)
  length.value = '200px'
  await expect.poll(sizes).toEqual([50, 150])
})

test('if a panel is removed from a splitter, the remaining panels keep their proportions', async () => {
  const { sizes, shownPanels, drag } = show([{ defaultSize: 100 }, { defaultSize: 200 }, {}])
  await expect.poll(sizes).toEqual([100, 200, 100])
  await drag(0, 50, 0)
  await expect.poll(sizes).toEqual([150, 150, 100])
  // The remaining panels have stored sizes of 150 px each. Together they fill only 300 of 400 px,
  // so both are scaled to 200.
  shownPanels.value = shownPanels.value.slice(0, 2)
  await expect.poll(sizes).toEqual([200, 200])
})

test('if the panel sizes change, the components inside the panels are not mounted again', async () => {
  const mounted = vi.fn()
  const Child = defineComponent({ mounted, render: () => 'content' })
  // The parent controls the sizes: it passes them to the panels and would store what `onResize`
  // reports.
  const sizes = ref([300, 700])
  render(
    defineComponent(
      () => () =>
        h('div', { style: { width: '1000px', height: '100px' } }, [
          h(Splitter, { onResize: (next: number[]) => (sizes.value = next) }, () =>
            sizes.value.map((size) => h(Splitter.Panel, { size }, () => h(Child))),
          ),
        ]),
    ),
  )
  sizes.value = [400, 600]
  // One call for each panel. If new sizes gave the panels new keys, Vue would mount their content
  // again and the count would rise.
  await expect.poll(() => mounted.mock.calls.length).toBe(2)
})
