import type { PageChannel, PageChannels } from '@common/channels'
import type { SchedulerEvent } from '@common/engine-events'
import { tryOnScopeDispose } from '@vueuse/core'
import { base64ToString } from '../helpers/data-urls'
import { quoteLongNumbers } from '../transport/exact-numbers'
import { utilsManager } from './platform'

/**
 * Calls `listener` for each message of the shell on this channel. Stops when the current Vue scope ends or
 * when the returned function is called.
 */
export function listenToShell<C extends PageChannel>(
  channel: C,
  listener: (payload: PageChannels[C]) => void,
): () => void {
  const stop = utilsManager.listenEvent(channel, listener)
  tryOnScopeDispose(stop)
  return stop
}

/**
 * Calls `listener` for each message of the engine to the main window. Some of these messages come from the
 * shell. Stops like `listenToShell`.
 */
export function listenToEngine(listener: (event: SchedulerEvent) => void): () => void {
  return listenToShell('scheduler-event', (payload) => {
    const event = parseEvent(payload)
    if (!event) return
    // Log only the type, because the message may contain a password in the address of a form.
    console.log('主进程消息: ', event.type)
    listener(event)
  })
}

function parseEvent(payload: string): SchedulerEvent | undefined {
  try {
    const event = JSON.parse(quoteLongNumbers(base64ToString(payload)))
    return event?.type && event
  } catch {
    return undefined
  }
}
