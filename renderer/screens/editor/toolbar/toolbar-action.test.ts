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

function toolOf(rules: Partial<Omit<Command, 'tool' | 'menu'>>) {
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
])('the shortcut of a %s tool warns and does nothing', async (_, rules) => {
  vi.mocked(message.warning).mockClear()
  const tool = toolOf({ ...rules, unavailableWarning: 'arrange.nothingToStop' })
  await tool.activate()
  expect(message.warning).toHaveBeenCalledExactlyOnceWith('arrange.nothingToStop')
  expect(tool.clickFn).not.toHaveBeenCalled()
})

test.each<[string, Command['ignoresRepeats'], number]>([
  ['repeats are ignored for 1.5 s, whatever the computer reads, and not made up for', true, 2],
  ['a press that has something new to do is no repeat', () => false, 3],
])('%s', async (_, ignoresRepeats, count) => {
  vi.useFakeTimers()
  const tool = toolOf({ ignoresRepeats })
  for (const pause of [0, 1400, 200]) {
    await vi.advanceTimersByTimeAsync(pause)
    vi.setSystemTime(Date.now() - 60_000)
    await tool.activate()
  }
  await vi.runAllTimersAsync()
  expect(tool.clickFn).toHaveBeenCalledTimes(count)
})

test('a tool at work is deaf until it is done', async () => {
  const save = createDeferred()
  const tool = toolOf({ clickFn: () => save.promise })
  const presses = [tool.activate(), tool.activate()]
  save.resolve()
  await Promise.all(presses)
  expect(tool.clickFn).toHaveBeenCalledTimes(1)
  await tool.activate()
  expect(tool.clickFn).toHaveBeenCalledTimes(2)
})
