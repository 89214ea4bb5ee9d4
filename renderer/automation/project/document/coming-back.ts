import { useEventListener } from '@vueuse/core'
import { throttle } from 'es-toolkit'
import { shared } from '@/foundation/helpers/promises'
import { ignoreTold } from '@/foundation/page/failures'

/** Whoever was away for so long may have worked on the robot at another computer. */
const ABSENCE_MS = 5 * 60_000
const signs: (keyof WindowEventMap)[] = ['keydown', 'pointerdown', 'pointermove', 'wheel']

/**
 * Looks at what is stored when the user comes back: at the first sign of it, or for the first action that counts on
 * it. A look that has failed is repeated.
 */
export function useComingBack<Found>(look: () => Promise<Found[]>) {
  let activeAt = Date.now()

  // The clock can be set back.
  const wasAway = () => Math.abs(Date.now() - activeAt) > ABSENCE_MS

  const lookOnce = shared(async () => {
    const found = await look()
    activeAt = Date.now()
    return found
  })

  /** Finds nothing for somebody who has been here all the time, also while a look at another robot goes on. */
  const findNewer = async (): Promise<Found[]> => (wasAway() ? lookOnce() : [])

  function noteActivity(): void {
    if (wasAway()) findNewer().catch(ignoreTold)
    else activeAt = Date.now()
  }

  function listen(): void {
    activeAt = Date.now()
    const listener = throttle(noteActivity, 1000, { edges: ['leading'] })
    useEventListener(window, signs, listener, { capture: true, passive: true })
  }

  /** For a sign that something has changed elsewhere in spite of the user's presence. */
  const lookAgain = () => void (activeAt = 0)

  return { wasAway, findNewer, lookAgain, listen }
}
