import type { EngineEvent } from '@common/engine-events'
import { utilsManager } from './platform'

/** Hears, for as long as the page lives, what the engine and the shell on its behalf tell the main window. */
export function listenToEngine(listener: (event: EngineEvent) => void): void {
  utilsManager.listenEvent('scheduler-event', (payload) => {
    const event = decode(payload)
    if (!event) return
    console.log('主进程消息: ', event)
    listener(event)
  })
}

function decode(payload: string): EngineEvent | undefined {
  try {
    const event = JSON.parse(atob(payload))
    return event?.type && event
  } catch {
    return undefined
  }
}
