import type { Router } from 'vue-router'
import { createDeferred, type Deferred } from '../helpers/promises'
import { windowManager } from '../platform/platform'
import { eventBus_default } from './event-bus'
import { isAnythingKept } from './kept-work'
import { noteForNextPage } from './next-page-note'
import { isAskingToLose } from './quit-question'
import { finishUnsaved, guardUnsaved, isAnythingUnsaved, keepUnsaved, mayLeave } from './unsaved'

declare module './event-bus' {
  interface PageEvents {
    /** The session has run out: the page goes to the sign-in at once, and can't be held. */
    signingInAgain: []
  }
}

/** The page goes, whatever is still unsaved. */
let isGoing = false

function repeat({ navigationType, destination }: NavigateEvent): void {
  if (navigationType === 'reload') location.reload()
  else if (navigationType === 'replace') location.replace(destination.url)
  else location.assign(destination.url)
}

/** For the end of the session, while the client is to end: a save on which that waits gets no answer any more. */
let nothingIsLeft: Deferred<boolean> | undefined

/** Whether the page may go, by default with the client; it then lets itself be closed. */
export async function mayEnd(way: 'page' | 'client' = 'client'): Promise<boolean> {
  nothingIsLeft = createDeferred()
  isGoing = await Promise.race([mayLeave(way), nothingIsLeft.promise]).finally(
    () => (nothingIsLeft = undefined),
  )
  return isGoing
}

/** Whoever ends the client is asked first, also where unsaved work only waits in this window for its owner. */
export function watchClientEnd(): void {
  guardUnsaved({
    isDirty: () => false,
    settle: (way, mayBeLost) => way !== 'client' || !isAnythingKept() || mayBeLost(),
  })
  windowManager.onLeaveRequest(mayEnd)
}

/** Leads every way out of the page and its screens past the unsaved work, also those that know nothing of it. */
export function watchWaysOut(router: Router): void {
  router.beforeEach(
    (to, from) =>
      // What only changes the query shows the same screen.
      to.path === from.path ||
      mayLeave('screen', ({ route }) => !route || !to.matched.some(({ name }) => name === route)),
  )

  watchClientEnd()

  navigation.addEventListener('navigate', async (event) => {
    const { destination, downloadRequest, cancelable } = event
    if (isGoing || !cancelable || destination.sameDocument || downloadRequest !== null) return
    event.preventDefault()
    isGoing = await mayLeave('page')
    if (isGoing) repeat(event)
  })

  // A reload or closing that the browser starts can't wait for an answer: all there is to do is to refuse it.
  addEventListener('beforeunload', (event) => {
    if (!isGoing && isAnythingUnsaved()) event.preventDefault()
  })
}

let isSigningIn = false

/** The session has run out. What needs one waits in this window; what needs none may end first. */
export async function goToSignIn(address: string): Promise<void> {
  if (isSigningIn) return
  isSigningIn = true
  const ending = finishUnsaved()
  if (ending) await ending
  eventBus_default.$emit('signingInAgain')
  const note = keepUnsaved()
  if (note) noteForNextPage(note)
  isGoing = true
  if (nothingIsLeft && !note && !isAskingToLose()) {
    nothingIsLeft.resolve(true)
    // The client may stay all the same.
    isSigningIn = false
  } else {
    // A step back in this very moment breaks it off.
    addEventListener('popstate', () => (isSigningIn = false), { once: true })
    location.href = address
  }
}
