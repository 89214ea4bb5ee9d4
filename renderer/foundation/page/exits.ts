import type { Router } from 'vue-router'
import { createDeferred, type Deferred } from '../helpers/promises'
import { windowManager } from '../platform/platform'
import { eventBus_default } from './event-bus'
import { isAnyUnsavedWorkStored } from './stored-unsaved-work'
import { saveMessageForNextPage } from './next-page-message'
import { isUnsavedWorkQuestionOpen } from './loss-question'
import {
  finishWorkAfterSessionEnd,
  registerUnsavedWork,
  hasUnsavedWork,
  storeAndReportPageWork,
  saveUnsavedWorkOrAsk,
} from './unsaved-work'

declare module './event-bus' {
  interface PageEvents {
    /**
     * Emitted when the session has expired, right before the sign-in page opens. Handlers can't keep the
     * current page open.
     */
    signingInAgain: []
  }
}

/** Whether the page may close now. If true, unsaved work isn't checked again. */
let mayClose = false

function repeatNavigation({ navigationType, destination }: NavigateEvent): void {
  if (navigationType === 'reload') location.reload()
  else if (navigationType === 'replace') location.replace(destination.url)
  else location.assign(destination.url)
}

/**
 * If this promise resolves to true, `mayClosePage` stops waiting for unsaved work to be saved, and allows the
 * page to close. This happens if the session has expired, because the work can't be saved any more then.
 * Undefined while `mayClosePage` isn't running.
 */
let permissionToClose: Deferred<boolean> | undefined

/**
 * Saves all unsaved work, or asks the user whether it may be lost. Resolves to whether the page may close.
 * `exit` says whether only this page closes or the whole client quits.
 */
export async function mayClosePage(exit: 'page' | 'client' = 'client'): Promise<boolean> {
  permissionToClose = createDeferred()
  mayClose = await Promise.race([saveUnsavedWorkOrAsk(exit), permissionToClose.promise]).finally(
    () => (permissionToClose = undefined),
  )
  return mayClose
}

/**
 * Makes sure that no unsaved work is lost when the client quits. The session storage may also contain unsaved
 * work, which was stored when the session of a user expired. In this case, the client only quits if the user
 * confirms that this work may be lost.
 */
export function protectUnsavedWorkOnQuit(): void {
  registerUnsavedWork({
    isDirty: () => false,
    saveOrAsk: (exit, mayBeLost) => exit !== 'client' || !isAnyUnsavedWorkStored() || mayBeLost(),
  })
  windowManager.onLeaveRequest(mayClosePage)
}

/**
 * Saves unsaved work, or asks the user about it, before another route or another page is opened. This also
 * applies to links and to the browser's Back button.
 */
export function checkUnsavedWorkOnExit(router: Router): void {
  router.beforeEach(
    (to, from) =>
      // If only the query of the address changes, the user stays at the same route, and nothing can be lost.
      to.path === from.path ||
      saveUnsavedWorkOrAsk('screen', ({ route }) => !route || !to.matched.some(({ name }) => name === route)),
  )

  protectUnsavedWorkOnQuit()

  navigation.addEventListener('navigate', async (event) => {
    const { destination, downloadRequest, cancelable } = event
    if (mayClose || !cancelable || destination.sameDocument || downloadRequest !== null) return
    event.preventDefault()
    mayClose = await saveUnsavedWorkOrAsk('page')
    if (mayClose) repeatNavigation(event)
  })

  // The browser itself is reloading or closing the page. There is no time to save anything, so the page can
  // only prevent this.
  addEventListener('beforeunload', (event) => {
    if (!mayClose && hasUnsavedWork()) event.preventDefault()
  })
}

let isSignInOpening = false

/**
 * Opens the sign-in page after the session has expired. First finishes everything that works without a
 * session, such as an open question of a running robot. Then stores all unsaved work in the session storage,
 * so that it can be restored after the next sign-in.
 */
export async function openSignInPage(address: string): Promise<void> {
  if (isSignInOpening) return
  isSignInOpening = true
  const ending = finishWorkAfterSessionEnd()
  if (ending) await ending
  eventBus_default.$emit('signingInAgain')
  const note = storeAndReportPageWork()
  if (note) saveMessageForNextPage(note)
  mayClose = true
  if (permissionToClose && !note && !isUnsavedWorkQuestionOpen()) {
    permissionToClose.resolve(true)
    // The sign-in page isn't needed, because the client is about to quit. If the client continues to run
    // after all, the next call of this function has to open the sign-in page.
    isSignInOpening = false
  } else {
    // If the user clicks "Back" while the sign-in page is loading, the browser stops loading it. Then reset
    // the flag, so that the next call of this function opens the sign-in page again.
    addEventListener('popstate', () => (isSignInOpening = false), { once: true })
    location.href = address
  }
}
