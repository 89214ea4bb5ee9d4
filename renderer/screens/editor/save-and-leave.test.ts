/*
 * Tests how `useEditorExit` saves, asks and navigates, using a fake robot whose saves each test
 * settles by hand. `openEditor` runs the composable in its own effect scope and collects one
 * deferred per call of `save`, so a save can be held open, fulfilled or rejected. The mocked
 * `confirm` adds an answer function to `openDialogs`, whose size therefore tells how many
 * questions are open. Fake timers stand for the waiting times: 5000 ms until the question appears
 * and 500 ms for the success message.
 */
import { createDeferred, type Deferred } from '@/foundation/helpers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useEditorExit } from './save-and-leave'

const { openDialogs, error, destroy } = vi.hoisted(() => ({
  /** The open dialogs. Each entry is a function that answers the dialog. */
  openDialogs: new Set<(isAgreed: boolean) => void>(),
  error: vi.fn(),
  destroy: vi.fn(),
}))

vi.mock('@/foundation/i18n/i18n', () => ({ t: String }))
vi.mock('@/foundation/platform/window-moves', () => ({ bringThisWindowToFront: vi.fn() }))
// `message.success` returns a promise that never settles, so a test would hang if the code under
// test waited for it instead of using its own delay.
vi.mock('@/ui', () => ({
  message: { success: () => new Promise(() => {}), error, destroy },
  confirm: ({ signal }: { signal: AbortSignal }) =>
    new Promise<boolean>((resolve) => {
      function answer(isAgreed: boolean): void {
        openDialogs.delete(answer)
        resolve(isAgreed)
      }
      openDialogs.add(answer)
      // When the dialog is aborted, it counts as answered with "stay" and leaves the set. After an
      // earlier answer this changes nothing, because a promise resolves only once.
      signal.addEventListener('abort', () => answer(false))
    }),
}))

beforeEach(() => {
  vi.useFakeTimers()
  openDialogs.clear()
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
  const exits = scope.run(() => useEditorExit(robot))
  return {
    ...robot,
    saves,
    back: () => void exits?.leaveByBackButton(),
    close: () => void exits?.leaveByCloseButton(),
    mayLeave: exits!.mayLeave,
    // Stopping the scope runs the `onScopeDispose` callback, which aborts the signal
    // `editorClosed`.
    closeInAnotherWay: () => scope.stop(),
  }
}

const everythingSettled = () => vi.runAllTimersAsync()

test('if the user clicks the back and close buttons several times, the robot is saved only once', async () => {
  const { back, close, saves, goBack } = openEditor()
  close()
  back()
  close()
  saves[0]?.resolve()
  await everythingSettled()
  expect([saves.length, goBack.mock.calls.length, openDialogs.size]).toEqual([1, 1, 0])
  expect(destroy).toHaveBeenCalledAfter(goBack)
})

test('if the user edits the robot during the save, the robot is saved again before the editor closes', async () => {
  const { back, saves, goBack, hasUnsaved } = openEditor()
  back()
  // Only the first check after the save reports changes. The loop in `trySave` therefore saves
  // exactly once more, and that save is `saves[1]`.
  hasUnsaved.mockReturnValueOnce(true)
  saves[0]?.resolve()
  await everythingSettled()
  expect(goBack).not.toHaveBeenCalled()
  saves[1]?.resolve()
  await everythingSettled()
  expect(goBack).toHaveBeenCalledOnce()
})

test('if saving fails, the editor stays open, and the close button asks whether to leave anyway', async () => {
  const { back, close, saves, goBack } = openEditor()
  back()
  saves[0]?.reject(new Error('gone'))
  await everythingSettled()
  expect([error.mock.calls.length, openDialogs.size]).toEqual([1, 0])
  close()
  saves[1]?.reject(new Error('gone'))
  await everythingSettled()
  expect([goBack.mock.calls.length, openDialogs.size]).toEqual([0, 1])
})

test.each([
  ['no answer yet', undefined, 1],
  ['answer: leave', true, 1],
  ['answer: stay', false, 0],
] as const)(
  'if a slow save succeeds, the editor closes unless the user has chosen to stay (%s)',
  async (_, answer, stepsBack) => {
    const { close, saves, goBack } = openEditor()
    close()
    // The save is still pending at the limit of 5000 ms, so `decide` asks the user.
    await vi.advanceTimersByTimeAsync(5000)
    expect(openDialogs.size).toBe(1)
    // Without an answer the dialog stays open. The late save then wins the race, and aborting the
    // question empties `openDialogs`.
    if (answer !== undefined) [...openDialogs][0]?.(answer)
    saves[0]?.resolve()
    await everythingSettled()
    expect([goBack.mock.calls.length, openDialogs.size]).toEqual([stepsBack, 0])
  },
)

test.each([true, false])(
  "if mayLeave is called twice, only one dialog opens, and both calls return the user's answer: %s",
  async (answer) => {
    const { mayLeave, saves } = openEditor()
    const outcomes = [mayLeave()]
    saves[0]?.reject(new Error('gone'))
    await everythingSettled()
    outcomes.push(mayLeave())
    expect(openDialogs.size).toBe(1)
    ;[...openDialogs][0]?.(answer)
    expect(await Promise.all(outcomes)).toEqual([answer, answer])
    expect(saves).toHaveLength(1)
  },
)

test("after a click on the close button, the client doesn't navigate back if the editor is already closed", async () => {
  const { close, closeInAnotherWay, saves, goBack } = openEditor()
  close()
  saves[0]?.resolve()
  // After 100 of the 500 ms of the success message, `leaveSaved` is still waiting. The scope stops
  // during this wait, so `leaveEditor` finds the signal aborted and skips `goBack`.
  await vi.advanceTimersByTimeAsync(100)
  closeInAnotherWay()
  await everythingSettled()
  expect(goBack).not.toHaveBeenCalled()
})
