import { useEventListener } from '@vueuse/core'
import { throttle } from 'es-toolkit'
import { shared } from '@/foundation/helpers/promises'
import { rethrowUnlessReported } from '@/foundation/page/failures'

/**
 * If the user was inactive for longer than this time, the robot may have been changed on another computer.
 */
const ABSENCE_MS = 5 * 60_000
const activityEvents: (keyof WindowEventMap)[] = ['keydown', 'pointerdown', 'pointermove', 'wheel']

/**
 * When the user returns after a break, calls `checkForChanges` to find out whether the robot was changed on
 * another computer. The check starts with the first mouse or keyboard event, or before a save. A failed check
 * is repeated.
 */
export function useCheckWhenUserReturns<Change>(checkForChanges: () => Promise<Change[]>) {
  let lastActivityAt = Date.now()

  // The difference is negative if the system clock was set back, so use its absolute value.
  const wasAway = () => Math.abs(Date.now() - lastActivityAt) > ABSENCE_MS

  const checkOnce = shared(async () => {
    const changes = await checkForChanges()
    lastActivityAt = Date.now()
    return changes
  })

  /**
   * Returns the changes that were made on another computer while the user was away. If the user wasn't away,
   * returns an empty list without a check.
   */
  const checkForNewerVersions = async (): Promise<Change[]> => (wasAway() ? checkOnce() : [])

  function handleActivity(): void {
    if (wasAway()) checkForNewerVersions().catch(rethrowUnlessReported)
    else lastActivityAt = Date.now()
  }

  function listen(): void {
    lastActivityAt = Date.now()
    const listener = throttle(handleActivity, 1000, { edges: ['leading'] })
    useEventListener(window, activityEvents, listener, { capture: true, passive: true })
  }

  /**
   * Makes the next call of `checkForNewerVersions` check the robot even if the user wasn't away. Needed if
   * the server has rejected a save, because the robot may have been changed on another computer.
   */
  const checkAgain = () => void (lastActivityAt = 0)

  return { wasAway, checkForNewerVersions, checkAgain, listen }
}
