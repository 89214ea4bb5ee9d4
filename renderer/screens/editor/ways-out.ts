import { onPageEvent } from '@/foundation/page/event-bus'
import { windowManager } from '@/foundation/platform/platform'
import { useEventListener } from '@vueuse/core'
import { onScopeDispose } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'

function repeat({ navigationType, destination }: NavigateEvent): void {
  if (navigationType === 'reload') location.reload()
  else if (navigationType === 'replace') location.replace(destination.url)
  else location.assign(destination.url)
}

/** What a screen of the frame exposes when a save of the robot doesn't cover all that is written there. */
export interface Draft {
  hasUnsaved(): boolean
  /** It asks by itself where only its own route is left. */
  mayDrop(): Promise<boolean>
}

interface Gate {
  mayLeave(): Promise<boolean>
  hasUnsaved(): boolean
  draft(): Partial<Draft> | null
}

/** Leads every way out of the current screen through the gate, also those that know nothing of it. */
export function useWaysOut({ mayLeave, hasUnsaved, draft }: Gate): void {
  /** The gate has let the page go, whatever is still unsaved. */
  let isGoing = false

  async function letPageGo(): Promise<boolean> {
    isGoing = (await draft()?.mayDrop?.()) !== false && (await mayLeave())
    return isGoing
  }

  onBeforeRouteLeave(() => mayLeave())

  onScopeDispose(windowManager.onLeaveRequest(letPageGo))

  onPageEvent('signingInAgain', () => (isGoing = true))

  useEventListener(navigation, 'navigate', async (event: NavigateEvent) => {
    const { destination, downloadRequest, cancelable } = event
    if (isGoing || !cancelable || destination.sameDocument || downloadRequest !== null) return
    event.preventDefault()
    if (await letPageGo()) repeat(event)
  })

  // A reload or closing that the browser starts can't wait for the gate: all there is to do is to refuse it.
  useEventListener(window, 'beforeunload', (event) => {
    if (!isGoing && (hasUnsaved() || draft()?.hasUnsaved?.())) event.preventDefault()
  })
}
