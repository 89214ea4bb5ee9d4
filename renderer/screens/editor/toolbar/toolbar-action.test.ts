/*
 * Tests `createToolbarAction`: warnings for unavailable commands, the pause that filters repeated
 * clicks, and the lock while a command is running. The local `createTool` builds a command from a
 * few rules and wraps its `clickFn` in a spy, so each test can count how often the command really
 * ran.
 */
import { createDeferred } from '@/foundation/helpers/promises'
import { message } from '@/ui'
import { afterEach, expect, test, vi } from 'vitest'
import type { Command } from '../commands/command'
import type { EditorState } from '../commands/editor-state'
import { createToolbarAction } from './toolbar-action'

vi.mock('@/foundation/i18n/i18n', () => ({ t: String }))
vi.mock('@/automation/project/document/flow-store', () => ({}))
vi.mock('@/automation/project/editing/selection', () => ({}))
vi.mock('@/ui', () => ({ message: { warning: vi.fn() } }))

const state: EditorState = {
  mode: 'free',
  isRunning: false,
  isBreak: false,
  canUndo: false,
  canRestore: false,
  isModule: false,
  isNotLoaded: false,
  multiSelect: false,
}

function createTool(rules: Partial<Omit<Command, 'tool' | 'menu'>>) {
  const clickFn = vi.fn(rules.clickFn)
  return {
    clickFn,
    ...createToolbarAction({ title: 'run', icon: '', tool: { group: 'run' }, ...rules, clickFn }, state),
  }
}

afterEach(() => void vi.useRealTimers())

test.each([
  ['hidden', { show: () => false }],
  ['disabled', { disable: () => true }],
])(
  "if a toolbar command is unavailable (%s), its shortcut shows a warning and doesn't run the command",
  async (_, rules) => {
    // Both rows use the same mock, so calls from the previous row must not count.
    vi.mocked(message.warning).mockClear()
    const tool = createTool({ ...rules, unavailableWarning: 'arrange.nothingToStop' })
    await tool.activate()
    expect(message.warning).toHaveBeenCalledExactlyOnceWith('arrange.nothingToStop')
    expect(tool.clickFn).not.toHaveBeenCalled()
  },
)

test.each<[Command['ignoresRepeats'], number]>([
  [true, 2],
  [() => false, 3],
])(
  'if ignoresRepeats is %s, three clicks within 1.6 seconds run the toolbar command %i times',
  async (ignoresRepeats, count) => {
    vi.useFakeTimers()
    const tool = createTool({ ignoresRepeats })
    // The clicks come at 0, 1400 and 1600 ms. With `true`, the second is ignored and doesn't
    // restart the pause, so the third runs: 2 calls. With a function that returns false, all 3
    // run.
    for (const pause of [0, 1400, 200]) {
      await vi.advanceTimersByTimeAsync(pause)
      // Set the clock back, as the user may do. The pause between two clicks must not depend on the clock.
      vi.setSystemTime(Date.now() - 60_000)
      await tool.activate()
    }
    await vi.runAllTimersAsync()
    expect(tool.clickFn).toHaveBeenCalledTimes(count)
  },
)

test('while a toolbar command is running, further clicks on its button are ignored', async () => {
  const save = createDeferred()
  const tool = createTool({ clickFn: () => save.promise })
  // The second call happens before the first has finished. `isWorking` must therefore be set
  // synchronously, before `activate` first awaits.
  const clicks = [tool.activate(), tool.activate()]
  save.resolve()
  await Promise.all(clicks)
  expect(tool.clickFn).toHaveBeenCalledTimes(1)
  // Once the promise has settled, the lock is released and the command can run again.
  await tool.activate()
  expect(tool.clickFn).toHaveBeenCalledTimes(2)
})
