import type { PickRequest } from '@common/picker-protocol'
import { onTestFinished, vi } from 'vitest'
import { abortPickerOperations } from './picker-connection'

/**
 * Replaces `WebSocket` during a test, so that the test can simulate the element picker: the part of the
 * engine with which the user selects elements on the screen.
 */
export function installFakePicker() {
  const sockets: FakeSocket[] = []

  class FakeSocket {
    static readonly OPEN = 1
    readyState = 0
    request?: PickRequest
    onopen?: () => void
    onclose?: () => void
    onmessage?: (event: { data: string }) => void

    constructor(readonly url: string) {
      sockets.push(this)
      queueMicrotask(() => {
        this.readyState = FakeSocket.OPEN
        this.onopen?.()
      })
    }

    send(text: string): void {
      this.request = JSON.parse(text)
    }

    close(): void {
      this.readyState = 3
      this.onclose?.()
    }

    reply(frame: object): void {
      this.onmessage?.({ data: JSON.stringify(frame) })
    }

    pick(picked: object): void {
      this.reply({ key: 'success', data: JSON.stringify(picked) })
    }
  }

  vi.stubGlobal('WebSocket', FakeSocket)
  onTestFinished(() => {
    abortPickerOperations()
    vi.unstubAllGlobals()
  })

  return {
    /** Waits until the client has sent a request, and resolves to the connection of this request. */
    waitForRequest: () =>
      vi.waitUntil(() =>
        sockets.find(({ request, readyState }) => request && readyState === FakeSocket.OPEN),
      ),
  }
}
