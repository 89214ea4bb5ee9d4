import { windowManager } from '../platform/platform'
import { guardUnsaved } from './unsaved'

/** For as long as another window stands in for this hidden one, and alone holds its work. Gives the end of that. */
export const guardStandIn = () =>
  guardUnsaved({
    // It outlives this page.
    isDirty: () => false,
    async settle(way, mayBeLost) {
      if (way !== 'client') return true
      const isAgreed = await mayBeLost()
      if (!isAgreed) await windowManager.hideWindow()
      return isAgreed
    },
  })
