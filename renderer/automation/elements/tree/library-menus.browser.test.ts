/*
 * Runs the menu entry that copies an element's reference code, and compares the text that is
 * written to the clipboard.
 */
import { expect, test, vi } from 'vitest'
import { clipboardManager } from '@/foundation/platform/platform'
import { openFakeRobot } from '../../project/fake-robot'
import { elementMenu } from './library-menus'

// Letters such as "提交" are valid in Python names and stay. "2026-12-28.v2" gets "_" for each "-"
// and ".", and one more in front of the leading digit.
test.each([
  ['button_提交_1', 'button_提交_1'],
  ['2026-12-28.v2', '_2026_12_28_v2'],
])('the code copied for the element "%s" contains the valid Python name "%s"', async (name, variable) => {
  await openFakeRobot({ main: [] })
  const write = vi.spyOn(clipboardManager, 'writeClipboardText').mockResolvedValue()
  const menu = elementMenu({ id: '42', name, elementData: '' }, () => {})
  await menu.find((entry) => entry.name === 'Copy reference code')?.fn?.()
  expect(write).toHaveBeenCalledWith(`${variable} = WinPick(h.element("42"))`)
})
