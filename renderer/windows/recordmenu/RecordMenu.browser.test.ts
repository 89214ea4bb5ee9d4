/*
 * Renders the recorder menu and checks how it reacts to messages and to the mouse. One test covers
 * an element of a desktop program, with its disabled entries and the messages sent around a
 * choice. The other checks which corner stays in place when the menu is enlarged near the edge of
 * a monitor.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import RecordMenu from './RecordMenu.vue'

afterEach(() => vi.restoreAllMocks())

test('for an element of a desktop program, the recorder menu disables actions for web pages', async () => {
  const listenEvent = vi.spyOn(utilsManager, 'listenEvent')
  const emitTo = vi.spyOn(windowManager, 'emitTo')
  const moveTo = vi.spyOn(windowManager, 'setWindowPosition')
  render(RecordMenu)
  const receiveMessage = listenEvent.mock.calls[0]?.[1]
  const data = { x: 100, y: 200, isWeb: false }
  // The menu must ignore this message, because it doesn't come from the recorder. Both messages
  // have the same data, so handling both would show up as a second move. The expected position is
  // 10 to the right of and 30 above the point 100, 200.
  receiveMessage?.({ from: 'batch', target: 'record-menu', type: 'show-menu', data })
  receiveMessage?.({ from: 'record', target: 'record-menu', type: 'show-menu', data })
  await expect.poll(() => moveTo.mock.calls).toEqual([[110, 170]])

  await page.getByRole('button').hover()
  await page.getByText('Read from element').hover()
  await expect
    .element(page.getByRole('menuitem', { name: 'Read link' }))
    .toHaveAttribute('aria-disabled', 'true')
  // The whole entry is disabled here, whereas "Read from element" stays open because some of its
  // actions work for desktop programs.
  expect(page.getByText('Wait for element').element().closest('li')?.className).toContain('disabled')
  await page.getByText('Read text').click()
  // The chosen action must be sent between the messages that pause and resume picking.
  expect(emitTo.mock.calls.slice(0, 3).map(([sent]) => [sent?.type, sent?.data])).toEqual([
    ['pause-pick', ''],
    ['click-action', 'get-element-text'],
    ['resume-pick', ''],
  ])
})

const notebook = { left: 0, width: 1280, height: 672 }
/**
 * This monitor covers the horizontal positions from -1920 up to 0, so its right edge is at 0 and
 * not at its width.
 */
const largeMonitorOnTheLeft = { left: -1920, width: 1920, height: 1080 }

// The corner depends on whether 400 by 400 fits to the right and below. At 1000, 200 the menu
// would reach 1400, past the width of 1280, so its right side stays in place. At -300 it would
// reach 100, past the right edge at 0. At a height of 600 it would reach 1000, which fits into
// 1080 but not into 672.
test.each([
  [300, 200, notebook, 'left_top'],
  [1000, 200, notebook, 'right_top'],
  [300, 600, notebook, 'left_bottom'],
  [1250, 650, notebook, 'right_bottom'],
  [-1800, 600, largeMonitorOnTheLeft, 'left_top'],
  [-300, 600, largeMonitorOnTheLeft, 'right_top'],
])(
  'if the recorder menu at %i, %i on the monitor %j is enlarged, its corner %s stays in place',
  async (x, y, monitor, corner) => {
    vi.spyOn(window, 'screenX', 'get').mockReturnValue(x)
    vi.spyOn(window, 'screenY', 'get').mockReturnValue(y)
    vi.spyOn(screen, 'availLeft', 'get').mockReturnValue(monitor.left)
    vi.spyOn(screen, 'availTop', 'get').mockReturnValue(0)
    vi.spyOn(screen, 'availWidth', 'get').mockReturnValue(monitor.width)
    vi.spyOn(screen, 'availHeight', 'get').mockReturnValue(monitor.height)
    const setWindowSize = vi.spyOn(windowManager, 'setWindowSize')
    render(RecordMenu)
    await page.getByRole('button').hover()
    await expect.poll(() => setWindowSize.mock.calls[0]).toEqual([{ width: 400, height: 400, corner }])
  },
)
