import { tryOnScopeDispose } from '@vueuse/core'
import { once } from 'es-toolkit'
import { eventBus_default } from './event-bus'
import { dropWork, keepAll, keepWork, type Work } from './kept-work'
import { askToLeavePage, askToQuit } from './quit-question'

declare module './event-bus' {
  interface PageEvents {
    /** The last moment to hand in what was typed and not yet reported. */
    'hand-over-typing': []
  }
}

/** Another screen shows, another page takes this one's place, or the client ends. */
export type WayOut = 'screen' | 'page' | 'client'

/** Something that may hold unsaved work. */
export interface Unsaved {
  /** Whether anything would be lost with the page. */
  isDirty(): boolean
  /** The route whose screen it goes with; otherwise it stands above whatever screen shows. */
  route?: string
  /**
   * Saves it, or asks the user whether it may be lost; false where the user stays. Where it answers nothing, the
   * register sees to it.
   */
  settle?(way: WayOut, mayBeLost: () => Promise<boolean>): boolean | undefined | Promise<boolean | undefined>
  /** What waits in this window when the page has to go without its consent. */
  toKeep?(): readonly Work[]
  /** What still works without a session, and ends before the sign-in shows. */
  finish?(): Promise<unknown> | undefined
}

const register = new Set<Unsaved>()

/** What has opened last stands above the others, and comes first. */
const newestFirst = () => [...register].toReversed()

/** Looks after it on every way out, until the calling scope ends or the answered function is called. */
export function guardUnsaved(entry: Unsaved): () => void {
  const stop = () => void register.delete(entry)
  register.add(entry)
  tryOnScopeDispose(stop)
  return stop
}

export const isAnythingUnsaved = () => newestFirst().some((entry) => entry.isDirty())

/** Whether this way is free. Everything unsaved is stored or kept by then, or the user has given it up. */
export async function mayLeave(way: WayOut, isMeant = (_entry: Unsaved) => true): Promise<boolean> {
  eventBus_default.$emit('hand-over-typing')
  const kept: Work[] = []
  /** One answer is enough for all that would be lost. */
  const mayBeLost = once(way === 'client' ? askToQuit : askToLeavePage)

  function keepAllOf({ toKeep }: Unsaved): boolean {
    const works = toKeep?.() ?? []
    kept.push(...works)
    return works.length > 0 && works.map(keepWork).every(Boolean)
  }

  async function mayGo(entry: Unsaved): Promise<boolean> {
    const settled = await entry.settle?.(way, mayBeLost)
    if (settled !== undefined) return settled
    if (!entry.isDirty()) return true
    // It would lose the screen that it answers to.
    if (way === 'screen') return false
    return (way === 'page' && keepAllOf(entry)) || mayBeLost()
  }

  for (const entry of newestFirst().filter(isMeant)) {
    if (await mayGo(entry)) continue
    // The user stays, and will send it from here.
    kept.forEach(dropWork)
    return false
  }
  return true
}

/** Lets all end that needs no session; nothing where there is nothing to wait for. */
export function finishUnsaved(): Promise<unknown> | undefined {
  const endings = newestFirst().flatMap((entry) => entry.finish?.() ?? [])
  return endings.length > 0 ? Promise.allSettled(endings) : undefined
}

/** For a page that has to go. Answers what to tell the user. */
export function keepUnsaved(): string {
  eventBus_default.$emit('hand-over-typing')
  return keepAll(newestFirst().flatMap((entry) => entry.toKeep?.() ?? []))
}
