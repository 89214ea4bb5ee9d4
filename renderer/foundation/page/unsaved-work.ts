import { tryOnScopeDispose } from '@vueuse/core'
import { once } from 'es-toolkit'
import { eventBus_default } from './event-bus'
import { deleteKeptWork, keepAllWork, keepWork, type UnsavedWork } from './kept-work'
import { confirmLeavingPage, confirmQuit } from './loss-question'

declare module './event-bus' {
  interface PageEvents {
    /**
     * Emitted before unsaved work is checked or saved. Some fields report typed text only after a short
     * pause: they have to report it now.
     */
    'store-typed-text': []
  }
}

/**
 * How the user leaves unsaved work: by opening another screen, by opening another page, or by quitting the
 * client.
 */
export type Exit = 'screen' | 'page' | 'client'

/** A part of the page that may contain unsaved work, such as the open robot or a dialog. */
export interface UnsavedWorkSource {
  /** Returns whether unsaved work would be lost if the page were closed now. */
  isDirty(): boolean
  /**
   * The name of the route whose screen contains the work. Undefined for anything that stays open on all
   * screens, such as a dialog.
   */
  route?: string
  /**
   * Saves the work, or asks the user whether it may be lost. Returns false if the user doesn't want to leave.
   * If the function is missing or returns undefined, the work is handled in the default way: it is kept in
   * the session storage, or the user is asked.
   */
  saveOrAsk?(way: Exit, mayBeLost: () => Promise<boolean>): boolean | undefined | Promise<boolean | undefined>
  /** Returns the work to keep in the session storage if the page has to close before the work is saved. */
  getWorkToKeep?(): readonly UnsavedWork[]
  /**
   * Called when the session has expired. Finishes everything that works without a session, such as an open
   * question of a running robot. The sign-in page only opens after the returned promise has settled.
   */
  finishWithoutSession?(): Promise<unknown> | undefined
}

const entries = new Set<UnsavedWorkSource>()

/** The last entry comes first, because it usually belongs to a dialog above the others. */
const newestFirst = () => [...entries].toReversed()

/**
 * Registers a part of the page that may contain unsaved work, so that it is checked before the user leaves.
 * The registration ends when the calling component is unmounted, or when the returned function is called.
 */
export function registerUnsavedWork(entry: UnsavedWorkSource): () => void {
  const stop = () => void entries.delete(entry)
  entries.add(entry)
  tryOnScopeDispose(stop)
  return stop
}

export const hasUnsavedWork = () => newestFirst().some((entry) => entry.isDirty())

/**
 * Called before the user leaves a screen, the page or the client. Resolves to true once all unsaved work was
 * saved or kept, or the user has agreed to lose it. Resolves to false if the user wants to stay.
 */
export async function saveOrConfirmLoss(
  way: Exit,
  isAffected = (_entry: UnsavedWorkSource) => true,
): Promise<boolean> {
  eventBus_default.$emit('store-typed-text')
  const kept: UnsavedWork[] = []
  /** Asks the user only once, even if several parts of the page contain unsaved work. */
  const mayBeLost = once(way === 'client' ? confirmQuit : confirmLeavingPage)

  function keepWorkOf({ getWorkToKeep }: UnsavedWorkSource): boolean {
    const works = getWorkToKeep?.() ?? []
    kept.push(...works)
    return works.length > 0 && works.map(keepWork).every(Boolean)
  }

  async function mayLeaveEntry(entry: UnsavedWorkSource): Promise<boolean> {
    const settled = await entry.saveOrAsk?.(way, mayBeLost)
    if (settled !== undefined) return settled
    if (!entry.isDirty()) return true
    // The unsaved work is in a dialog that belongs to the current screen. The dialog can't be used on another
    // screen, so the user has to stay.
    if (way === 'screen') return false
    return (way === 'page' && keepWorkOf(entry)) || mayBeLost()
  }

  for (const entry of newestFirst().filter(isAffected)) {
    if (await mayLeaveEntry(entry)) continue
    // The user stays on this page, which still contains the work. The copies in the session storage are no
    // longer needed.
    kept.forEach(deleteKeptWork)
    return false
  }
  return true
}

/**
 * Called when the session has expired. Finishes everything that works without a session, such as an open
 * question of a running robot. Returns undefined if there is nothing to wait for.
 */
export function finishWorkWithoutSession(): Promise<unknown> | undefined {
  const endings = newestFirst().flatMap((entry) => entry.finishWithoutSession?.() ?? [])
  return endings.length > 0 ? Promise.allSettled(endings) : undefined
}

/**
 * Keeps all unsaved work in the session storage, for a page that has to close without asking the user.
 * Returns a message for the user, which lists what was kept and what is lost.
 */
export function keepUnsavedWork(): string {
  eventBus_default.$emit('store-typed-text')
  return keepAllWork(newestFirst().flatMap((entry) => entry.getWorkToKeep?.() ?? []))
}
