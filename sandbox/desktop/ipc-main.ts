import { EventEmitter } from 'node:events'
import type { IpcMainInvokeEvent, WebFrameMain } from 'electron'

type PageEvent = Record<keyof Pick<IpcMainInvokeEvent, 'sender'>, EventEmitter> &
  Record<keyof Pick<IpcMainInvokeEvent, 'senderFrame'>, Pick<WebFrameMain, 'url'>>
type Handler = (event: PageEvent, ...args: unknown[]) => unknown

class PageMessages extends EventEmitter {
  readonly #handlers = new Map<string, Handler>()

  handle(channel: string, handler: Handler): void {
    if (this.#handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`)
    }
    this.#handlers.set(channel, handler)
  }

  async callHandler(event: PageEvent, channel: string, args: unknown[]): Promise<unknown> {
    const handler = this.#handlers.get(channel)
    try {
      if (!handler) throw new Error(`No handler registered for '${channel}'`)
      return structuredClone(await handler(event, ...args))
    } catch (error) {
      throw new Error(`Error invoking remote method '${channel}': ${error}`)
    }
  }
}

export const ipcMain = new PageMessages()
