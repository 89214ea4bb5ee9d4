import { tryOnScopeDispose } from '@vueuse/core'

/**
 * The events of the page's shared bus, each with the arguments of its handlers. The lowest room that
 * uses an event adds it here by declaration merging.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageEvents {}

type Handler<Args extends unknown[]> = (...args: Args) => void

export class EventBus<Events extends { [Name in keyof Events]: unknown[] }> {
  // A list is never changed but replaced, so that an emit under way keeps to the handlers it began with.
  private listeners: { [Name in keyof Events]?: readonly Handler<Events[Name]>[] } = {}

  $on<Name extends keyof Events>(event: Name, handler: Handler<Events[Name]>): void {
    this.listeners[event] = [...(this.listeners[event] ?? []), handler]
  }

  $once<Name extends keyof Events>(event: Name, handler: Handler<Events[Name]>): void {
    const once: Handler<Events[Name]> = (...args) => {
      handler(...args)
      this.$off(event, once)
    }
    this.$on(event, once)
  }

  /** Without a handler, removes all of the event's. */
  $off<Name extends keyof Events>(event: Name, handler?: Handler<Events[Name]>): void {
    this.listeners[event] = handler ? this.listeners[event]?.filter((entry) => entry !== handler) : undefined
  }

  $offAll(): void {
    this.listeners = {}
  }

  /** Answers whether anybody has heard it. */
  $emit<Name extends keyof Events>(event: Name, ...args: Events[Name]): boolean {
    const handlers = this.listeners[event] ?? []
    handlers.forEach((handler) => handler(...args))
    return handlers.length > 0
  }
}

/** The page's shared bus. */
export const eventBus_default = new EventBus<PageEvents>()

/** Hears an event of the page's bus until the calling scope ends, or the answered function is called. */
export function onPageEvent<Name extends keyof PageEvents>(
  event: Name,
  handler: Handler<PageEvents[Name]>,
): () => void {
  const stop = () => eventBus_default.$off(event, handler)
  eventBus_default.$on(event, handler)
  tryOnScopeDispose(stop)
  return stop
}
