import type { Router } from 'vue-router'
import { createDeferred, type Deferred } from '../helpers/promises'
import { windowManager } from '../platform/platform'
import { eventBus_default } from './event-bus'
import { isAnyWorkKept } from './kept-work'
import { saveMessageForNextPage } from './next-page-message'
import { isLossQuestionOpen } from './loss-question'
import {
  finishWorkWithoutSession,
  registerUnsavedWork,
  hasUnsavedWork,
  keepUnsavedWork,
  saveOrConfirmLoss,
} from './unsaved-work'

declare module './event-bus' {
  interface PageEvents {
    /** Emitted when the session has expired, right before the sign-in page opens. This can't be prevented. */
    signingInAgain: []
  }
}

/** True as soon as the page may close, even if there is still unsaved work. */
let mayClose = false

function repeatNavigation({ navigationType, destination }: NavigateEvent): void {
  if (navigationType === 'reload') location.reload()
  else if (navigationType === 'replace') location.replace(destination.url)
  else location.assign(destination.url)
}

/**
 * Set while the page is checking whether it may close. If the session expires during that time, a pending
 * save may never get a response. Resolving this promise then lets the client quit anyway.
 */
let permissionToClose: Deferred<boolean> | undefined

/**
 * Saves all unsaved work, or asks the user whether it may be lost. Resolves to whether the page may close.
 * `way` says whether the whole client quits or only this page closes.
 */
export async function mayClosePage(way: 'page' | 'client' = 'client'): Promise<boolean> {
  permissionToClose = createDeferred()
  mayClose = await Promise.race([saveOrConfirmLoss(way), permissionToClose.promise]).finally(
    () => (permissionToClose = undefined),
  )
  return mayClose
}

/**
 * Makes the shell ask this page before the client quits. The user also has to confirm if the session storage
 * still contains unsaved work of somebody whose session has expired.
 */
export function askBeforeQuit(): void {
  registerUnsavedWork({
    isDirty: () => false,
    saveOrAsk: (way, mayBeLost) => way !== 'client' || !isAnyWorkKept() || mayBeLost(),
  })
  windowManager.onLeaveRequest(mayClosePage)
}

/**
 * Checks for unsaved work whenever the user leaves the page or a screen. This also covers links, and code
 * that knows nothing about unsaved work.
 */
export function guardExits(router: Router): void {
  router.beforeEach(
    (to, from) =>
      // If only the query of the address changes, the same screen stays open.
      to.path === from.path ||
      saveOrConfirmLoss('screen', ({ route }) => !route || !to.matched.some(({ name }) => name === route)),
  )

  askBeforeQuit()

  navigation.addEventListener('navigate', async (event) => {
    const { destination, downloadRequest, cancelable } = event
    if (mayClose || !cancelable || destination.sameDocument || downloadRequest !== null) return
    event.preventDefault()
    mayClose = await saveOrConfirmLoss('page')
    if (mayClose) repeatNavigation(event)
  })

  // If the browser itself reloads or closes the page, there is no time to save anything or to ask. The page
  // can only refuse.
  addEventListener('beforeunload', (event) => {
    if (!mayClose && hasUnsavedWork()) event.preventDefault()
  })
}

let isSignInOpening = false

/**
 * Opens the sign-in page after the session has expired. Before that, everything is finished that works
 * without a session, such as an open question of a running robot. Unsaved work is kept in the session storage
 * until the user has signed in again.
 */
export async function openSignInPage(address: string): Promise<void> {
  if (isSignInOpening) return
  isSignInOpening = true
  const ending = finishWorkWithoutSession()
  if (ending) await ending
  eventBus_default.$emit('signingInAgain')
  const note = keepUnsavedWork()
  if (note) saveMessageForNextPage(note)
  mayClose = true
  if (permissionToClose && !note && !isLossQuestionOpen()) {
    permissionToClose.resolve(true)
    // If the client doesn't quit after all, the next call has to open the sign-in page.
    isSignInOpening = false
  } else {
    // If the user goes back in the history right now, the browser cancels the navigation to the sign-in page.
    // The next call then has to start it again.
    addEventListener('popstate', () => (isSignInOpening = false), { once: true })
    location.href = address
  }
}
