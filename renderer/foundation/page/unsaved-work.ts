import { tryOnScopeDispose } from '@vueuse/core'
import { once } from 'es-toolkit'
import { eventBus_default } from './event-bus'
import {
  deleteStoredUnsavedWork,
  storeAndReportUnsavedWork,
  storeUnsavedWork,
  type UnsavedWork,
} from './stored-unsaved-work'
import { confirmLeavingPage, confirmQuit } from './loss-question'

declare module './event-bus' {
  interface PageEvents {
    /**
     * Emitted before the page checks or saves unsaved work. Some text fields pass on the typed text only
     * after a short pause. When this event is emitted, they have to do so at once.
     */
    'store-typed-text': []
  }
}

/**
 * What the user is about to do: open another route of this page (`screen`), leave or reload this page
 * (`page`), or quit the client (`client`).
 */
export type Exit = 'screen' | 'page' | 'client'

/** A part of the page that may contain unsaved work, such as the editor or a dialog. */
export interface UnsavedWorkSource {
  /** Returns whether unsaved work would be lost if the page were closed now. */
  isDirty(): boolean
  /**
   * The name of the route that displays the unsaved work. Undefined if the work stays visible when the user
   * opens another route, like a dialog.
   */
  route?: string
  /**
   * Saves the work, or asks the user whether it may be lost. Returns false if the user wants to stay. If this
   * function is missing or returns undefined, the caller stores the work in the session storage or asks the
   * user.
   */
  saveOrAsk?(
    exit: Exit,
    mayBeLost: () => Promise<boolean>,
  ): boolean | undefined | Promise<boolean | undefined>
  /**
   * Returns the unsaved work that has to be stored in the session storage if the page closes before the work
   * was saved.
   */
  getWorkToKeep?(): readonly UnsavedWork[]
  /**
   * Called when the session has expired. Finishes the work that needs no session. For example, lets the user
   * answer the open question of a running robot. The sign-in page opens after the returned promise has
   * settled.
   */
  finishWithoutSession?(): Promise<unknown> | undefined
}

const sources = new Set<UnsavedWorkSource>()

/**
 * Returns all parts of the page that may contain unsaved work. The part that was registered last comes first,
 * because it is usually a dialog on top of the others.
 */
const newestFirst = () => [...sources].toReversed()

/**
 * Registers a part of the page that may contain unsaved work. This part is then checked before the user
 * leaves. The registration ends when the calling Vue component is unmounted, or when the returned function is
 * called.
 */
export function registerUnsavedWork(source: UnsavedWorkSource): () => void {
  const stop = () => void sources.delete(source)
  sources.add(source)
  tryOnScopeDispose(stop)
  return stop
}

export const hasUnsavedWork = () => newestFirst().some((source) => source.isDirty())

/**
 * Called before the user opens another route, leaves the page or quits the client. Saves all unsaved work, or
 * asks the user whether it may be lost. Resolves to false if the user wants to stay.
 */
export async function saveUnsavedWorkOrAsk(
  exit: Exit,
  isAffected = (_source: UnsavedWorkSource) => true,
): Promise<boolean> {
  eventBus_default.$emit('store-typed-text')
  const kept: UnsavedWork[] = []
  /**
   * Asks whether unsaved work may be lost. The user only has to answer once, even if several parts of the
   * page contain unsaved work.
   */
  const mayBeLost = once(exit === 'client' ? confirmQuit : confirmLeavingPage)

  function keepWorkOf({ getWorkToKeep }: UnsavedWorkSource): boolean {
    const works = getWorkToKeep?.() ?? []
    kept.push(...works)
    return works.length > 0 && works.map(storeUnsavedWork).every(Boolean)
  }

  async function mayLeave(source: UnsavedWorkSource): Promise<boolean> {
    const settled = await source.saveOrAsk?.(exit, mayBeLost)
    if (settled !== undefined) return settled
    if (!source.isDirty()) return true
    // The unsaved work is in a dialog that belongs to the current route, and would be useless at another one.
    // So the user has to stay.
    if (exit === 'screen') return false
    return (exit === 'page' && keepWorkOf(source)) || mayBeLost()
  }

  for (const source of newestFirst().filter(isAffected)) {
    if (await mayLeave(source)) continue
    // The user stays on this page, which still contains the unsaved work. So delete the copies that were just
    // stored in the session storage.
    kept.forEach(deleteStoredUnsavedWork)
    return false
  }
  return true
}

/**
 * Called when the session has expired. Finishes the work that needs no session. For example, lets the user
 * answer the open question of a running robot. Returns undefined if there is nothing to finish.
 */
export function finishWorkAfterSessionEnd(): Promise<unknown> | undefined {
  const endings = newestFirst().flatMap((source) => source.finishWithoutSession?.() ?? [])
  return endings.length > 0 ? Promise.allSettled(endings) : undefined
}

/**
 * Stores all unsaved work of this page in the session storage, because the page has to close without asking
 * the user. Returns a message for the user, which lists what was stored and what is lost.
 */
export function storeAndReportPageWork(): string {
  eventBus_default.$emit('store-typed-text')
  return storeAndReportUnsavedWork(newestFirst().flatMap((source) => source.getWorkToKeep?.() ?? []))
}
