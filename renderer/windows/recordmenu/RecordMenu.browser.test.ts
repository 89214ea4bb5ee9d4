import { afterEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { utilsManager, windowManager } from '@/foundation/platform/platform'
import RecordMenu from './RecordMenu.vue'

afterEach(() => vi.restoreAllMocks())

test('beside a desktop element the menu offers what has an atom, and tells a choice before it resumes', async () => {
  const listenEvent = vi.spyOn(utilsManager, 'listenEvent')
  const emitTo = vi.spyOn(windowManager, 'emitTo')
  const moveTo = vi.spyOn(windowManager, 'setWindowPosition')
  render(RecordMenu)
  const hear = listenEvent.mock.calls[0]?.[1]
  const data = { x: 100, y: 200, isWeb: false }
  hear?.({ from: 'batch', target: 'record-menu', type: 'show-menu', data })
  hear?.({ from: 'record', target: 'record-menu', type: 'show-menu', data })
  await expect.poll(() => moveTo.mock.calls).toEqual([[110, 170]])

  await page.getByRole('button').hover()
  await page.getByText('Read from element').hover()
  await expect
    .element(page.getByRole('menuitem', { name: 'Read link' }))
    .toHaveAttribute('aria-disabled', 'true')
  expect(page.getByText('Wait for element').element().closest('li')?.className).toContain('disabled')
  await page.getByText('Read text').click()
  expect(emitTo.mock.calls.slice(0, 3).map(([sent]) => [sent?.type, sent?.data])).toEqual([
    ['pause-pick', ''],
    ['click-action', 'get-element-text'],
    ['resume-pick', ''],
  ])
})
