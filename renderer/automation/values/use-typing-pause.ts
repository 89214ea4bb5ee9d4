import { onPageEvent } from '@/foundation/page/event-bus'
import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { onBeforeUnmount } from 'vue'

const TYPING_PAUSE = 500

/**
 * Each report of a field is a step of the flow's undo history, so it waits for a pause in the typing; but not
 * when the field goes away, or when the robot is saved or run. `isComposing` tells that an input method is open: it
 * pauses for as long as the user looks for a word.
 */
export function useTypingPause(report: () => void, isComposing = () => false) {
  const { start, stop, isPending } = useTimeoutFn(() => (isComposing() ? start() : report()), TYPING_PAUSE, {
    immediate: false,
  })

  function flush(): void {
    if (!isPending.value) return
    stop()
    report()
  }

  useEventListener(
    () => (isPending.value ? window : undefined),
    'keydown',
    ({ key }: KeyboardEvent) => /^F\d+$/.test(key) && flush(),
    { capture: true },
  )
  onPageEvent('hand-over-typing', flush)
  onBeforeUnmount(flush)
  return { start: () => start(), flush }
}
