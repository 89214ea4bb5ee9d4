import { useEventListener } from '@vueuse/core'
import { throttle } from 'es-toolkit'
import { shared } from '@/foundation/helpers/promises'
import { ignoreReportedFailure } from '@/foundation/page/failures'

/**
 * If the user was inactive for longer than this, the robot may have been changed on another computer in the
 * meantime.
 */
const ABSENCE_MS = 5 * 60_000
const activityEvents: (keyof WindowEventMap)[] = ['keydown', 'pointerdown', 'pointermove', 'wheel']

/**
 * Checks whether the robot was changed on another computer when the user returns after a break. The check
 * starts with the first mouse or keyboard event, or when an action needs the newest version. A failed check
 * is repeated.
 */
export function useCheckOnReturn<Change>(checkForChanges: () => Promise<Change[]>) {
  let lastActivityAt = Date.now()

  // The difference is negative if the system clock was set back.
  const wasAway = () => Math.abs(Date.now() - lastActivityAt) > ABSENCE_MS

  const checkOnce = shared(async () => {
    const changes = await checkForChanges()
    lastActivityAt = Date.now()
    return changes
  })

  /**
   * Returns the changes that were made on another computer while the user was away. If the user wasn't away,
   * the list is empty, even if a check of the previous robot is still in progress.
   */
  const checkForNewerVersions = async (): Promise<Change[]> => (wasAway() ? checkOnce() : [])

  function handleActivity(): void {
    if (wasAway()) checkForNewerVersions().catch(ignoreReportedFailure)
    else lastActivityAt = Date.now()
  }

  function listen(): void {
    lastActivityAt = Date.now()
    const listener = throttle(handleActivity, 1000, { edges: ['leading'] })
    useEventListener(window, activityEvents, listener, { capture: true, passive: true })
  }

  /**
   * Makes the next call of `checkForNewerVersions` check the robot, even if the user wasn't away. Needed if a failed save
   * suggests that the robot was changed on another computer.
   */
  const checkAgain = () => void (lastActivityAt = 0)

  return { wasAway, checkForNewerVersions, checkAgain, listen }
}
