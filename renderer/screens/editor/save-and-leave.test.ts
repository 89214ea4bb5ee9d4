import { createDeferred, type Deferred } from '@/foundation/helpers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useEditorExit } from './save-and-leave'

const { questions, error, destroy } = vi.hoisted(() => ({
  /** The open dialogs. Each entry is a function that answers the dialog. */
  questions: new Set<(isAgreed: boolean) => void>(),
  error: vi.fn(),
  destroy: vi.fn(),
}))

vi.mock('@/foundation/i18n/i18n', () => ({ t: String }))
vi.mock('@/foundation/platform/window-moves', () => ({ bringThisWindowToFront: vi.fn() }))
vi.mock('@/ui', () => ({
  message: { success: () => new Promise(() => {}), error, destroy },
  confirm: ({ signal }: { signal: AbortSignal }) =>
    new Promise<boolean>((resolve) => {
      function answer(isAgreed: boolean): void {
        questions.delete(answer)
        resolve(isAgreed)
      }
      questions.add(answer)
      signal.addEventListener('abort', () => answer(false))
    }),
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
  const scope = effectScope()
  const ways = scope.run(() => useEditorExit(robot))
  return {
    ...robot,
    saves,
    back: () => void ways?.leaveByBackButton(),
    close: () => void ways?.leaveByCloseButton(),
    mayLeave: ways!.mayLeave,
    hide: () => scope.stop(),
  }
}

const everythingSettled = () => vi.runAllTimersAsync()

test('several requests save once and go back once, and no toast comes along', async () => {
  const { back, close, saves, goBack } = openEditor()
  close()
  back()
  close()
  saves[0]?.resolve()
  await everythingSettled()
  expect([saves.length, goBack.mock.calls.length, questions.size]).toEqual([1, 1, 0])
  expect(destroy).toHaveBeenCalledAfter(goBack)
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
  ['was answered with leave', true, 1],
  ['was answered with stay', false, 0],
] as const)('a save that succeeds late, when the question %s', async (_, answer, stepsBack) => {
  const { close, saves, goBack } = openEditor()
  close()
  await vi.advanceTimersByTimeAsync(5000)
  expect(questions.size).toBe(1)
  if (answer !== undefined) [...questions][0]?.(answer)
  saves[0]?.resolve()
  await everythingSettled()
  expect([goBack.mock.calls.length, questions.size]).toEqual([stepsBack, 0])
})

test.each([true, false])(
  'whoever wants to leave while the user is asked gets the same answer: %s',
  async (answer) => {
    const { mayLeave, saves } = openEditor()
    const outcomes = [mayLeave()]
    saves[0]?.reject(new Error('gone'))
    await everythingSettled()
    outcomes.push(mayLeave())
    expect(questions.size).toBe(1)
    ;[...questions][0]?.(answer)
    expect(await Promise.all(outcomes)).toEqual([answer, answer])
    expect(saves).toHaveLength(1)
  },
)

test('the button takes no step back from where another way has led meanwhile', async () => {
  const { close, hide, saves, goBack } = openEditor()
  close()
  saves[0]?.resolve()
  await vi.advanceTimersByTimeAsync(100)
  hide()
  await everythingSettled()
  expect(goBack).not.toHaveBeenCalled()
})
