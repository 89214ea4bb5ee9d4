import { createDeferred, type Deferred } from '@/foundation/helpers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useSaveAndLeave } from './save-and-leave'

const { questions, error } = vi.hoisted(() => ({
  questions: new Set<{ onOk(): void; onCancel(): void }>(),
  error: vi.fn(),
}))

vi.mock('@/foundation/i18n/i18n', () => ({ t: String }))
vi.mock('@/ui', () => ({
  message: { success: () => new Promise(() => {}), error },
  confirm(question: { onOk(): void; onCancel(): void; signal: AbortSignal }) {
    questions.add(question)
    question.signal.addEventListener('abort', () => questions.delete(question))
  },
}))

beforeEach(() => {
  vi.useFakeTimers()
  questions.clear()
  error.mockClear()
})
afterEach(() => void vi.useRealTimers())

function openEditor() {
  const saves: Deferred<void>[] = []
  const robot = {
    save: () => {
      const save = createDeferred()
      saves.push(save)
      return save.promise
    },
    hasUnsaved: vi.fn(() => false),
    goBack: vi.fn(async () => {}),
  }
  const ways = effectScope().run(() => useSaveAndLeave(robot))
  return {
    ...robot,
    saves,
    back: () => void ways?.leaveByBackButton(),
    close: () => void ways?.leaveByCloseButton(),
  }
}

const everythingSettled = () => vi.runAllTimersAsync()

test('several requests save once and go back once', async () => {
  const { back, close, saves, goBack } = openEditor()
  close()
  back()
  close()
  saves[0]?.resolve()
  await everythingSettled()
  expect([saves.length, goBack.mock.calls.length, questions.size]).toEqual([1, 1, 0])
})

test('an edit made during the save is saved before leaving', async () => {
  const { back, saves, goBack, hasUnsaved } = openEditor()
  back()
  hasUnsaved.mockReturnValueOnce(true)
  saves[0]?.resolve()
  await everythingSettled()
  expect(goBack).not.toHaveBeenCalled()
  saves[1]?.resolve()
  await everythingSettled()
  expect(goBack).toHaveBeenCalledOnce()
})

test('after a failed save the back button stays, and the close button asks', async () => {
  const { back, close, saves, goBack } = openEditor()
  back()
  saves[0]?.reject(new Error('gone'))
  await everythingSettled()
  expect([error.mock.calls.length, questions.size]).toEqual([1, 0])
  close()
  saves[1]?.reject(new Error('gone'))
  await everythingSettled()
  expect([goBack.mock.calls.length, questions.size]).toEqual([0, 1])
})

test.each([
  ['is not answered', undefined, 1],
  ['was answered with leave', 'onOk', 1],
  ['was answered with stay', 'onCancel', 0],
] as const)('a save that succeeds late, when the question %s', async (_, answer, stepsBack) => {
  const { close, saves, goBack } = openEditor()
  close()
  await vi.advanceTimersByTimeAsync(5000)
  expect(questions.size).toBe(1)
  if (answer) [...questions][0]?.[answer]()
  saves[0]?.resolve()
  await everythingSettled()
  expect([goBack.mock.calls.length, questions.size]).toEqual([stepsBack, 0])
})
