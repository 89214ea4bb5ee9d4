import { onPageEvent } from '@/foundation/page/event-bus'
import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { onBeforeUnmount } from 'vue'

const TYPING_PAUSE = 500

/**
 * Delays reporting the value of a field until the user pauses, because each report creates an undo step. The
 * value is reported immediately if the field is removed, or if the robot is saved or run. While `isComposing`
 * returns true, the user is choosing a Chinese word, and nothing is reported yet.
 */
export function useDelayedReport(
  report: () => void,
  isComposing = () => false,
): { start: () => void; flush: () => void } {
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
  onPageEvent('store-typed-text', flush)
  onBeforeUnmount(flush)
  return { start: () => start(), flush }
}
