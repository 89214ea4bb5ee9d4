import { windowManager } from '../platform/platform'
import { guardUnsaved } from './unsaved'

let standIns = 0

/** Whether this window is hidden behind another one's work. */
export const hasStandIn = () => standIns > 0

/** For as long as another window stands in for this hidden one, and alone holds its work. Gives the end of that. */
export function guardStandIn(): () => void {
  const stop = guardUnsaved({
    // It outlives this page.
    isDirty: () => false,
    async settle(way, mayBeLost) {
      if (way !== 'client') return true
      const isAgreed = await mayBeLost()
      if (!isAgreed) await windowManager.hideWindow()
      return isAgreed
    },
  })
  standIns++
  return () => {
    standIns--
    stop()
  }
}
