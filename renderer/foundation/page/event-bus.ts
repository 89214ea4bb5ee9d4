import { tryOnScopeDispose } from '@vueuse/core'

/**
 * The events of this page, with the arguments that their handlers get. To add an event, extend this interface
 * with `declare module`. Do this in a folder from which all code that uses the event may import.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageEvents {}

type Handler<Args extends unknown[]> = (...args: Args) => void

export class EventBus<Events extends { [Name in keyof Events]: unknown[] }> {
  // Adding or removing a handler creates a new list. So if a handler removes itself while `$emit` is running,
  // `$emit` still calls all other handlers.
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

  /** Removes one handler of an event, or all handlers of the event if `handler` is missing. */
  $off<Name extends keyof Events>(event: Name, handler?: Handler<Events[Name]>): void {
    this.listeners[event] = handler ? this.listeners[event]?.filter((entry) => entry !== handler) : undefined
  }

  $offAll(): void {
    this.listeners = {}
  }

  /** Calls all handlers of an event. Returns whether there were any. */
  $emit<Name extends keyof Events>(event: Name, ...args: Events[Name]): boolean {
    const handlers = this.listeners[event] ?? []
    handlers.forEach((handler) => handler(...args))
    return handlers.length > 0
  }
}

/** The event bus that all code of a page shares. */
export const eventBus_default = new EventBus<PageEvents>()

/**
 * Adds a handler for an event of this page. The handler is removed when the calling Vue component is
 * unmounted, or when the returned function is called.
 */
export function onPageEvent<Name extends keyof PageEvents>(
  event: Name,
  handler: Handler<PageEvents[Name]>,
): () => void {
  const stop = () => eventBus_default.$off(event, handler)
  eventBus_default.$on(event, handler)
  tryOnScopeDispose(stop)
  return stop
}
