import type { PageChannel, PageChannels } from '@common/channels'
import type { SchedulerEvent } from '@common/engine-events'
import { tryOnScopeDispose } from '@vueuse/core'
import { base64ToString } from '../helpers/data-urls'
import { withExactNumbers } from '../transport/exact-numbers'
import { utilsManager } from './platform'

/** Hears a channel of the shell until the calling scope ends, or the answered function is called. */
export function listenToShell<C extends PageChannel>(
  channel: C,
  listener: (payload: PageChannels[C]) => void,
): () => void {
  const stop = utilsManager.listenEvent(channel, listener)
  tryOnScopeDispose(stop)
  return stop
}

/** The same for what the engine, and the shell on its behalf, tell the main window. */
export function listenToEngine(listener: (event: SchedulerEvent) => void): () => void {
  return listenToShell('scheduler-event', (payload) => {
    const event = decode(payload)
    if (!event) return
    // The type alone: the address of a form may hold a password.
    console.log('主进程消息: ', event.type)
    listener(event)
  })
}

function decode(payload: string): SchedulerEvent | undefined {
  try {
    const event = JSON.parse(withExactNumbers(base64ToString(payload)))
    return event?.type && event
  } catch {
    return undefined
  }
}
