/*
 * Puts four measurements on `window`: two send requests, two receive a given number of WebSocket
 * messages, and each pair compares the client's own class with the browser's bare API. Benchmarks
 * call them from outside through `page.evaluate`, once `measurements` exists on the window.
 */
import { http_default } from '../../../renderer/foundation/transport/http'
import { SocketClient } from '../../../renderer/foundation/transport/socket'

const REQUESTS = 1000
const path = '/scheduler/executor/status'

async function timeOf(work: () => Promise<void>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

const repeat = (request: () => Promise<unknown>) =>
  timeOf(async () => {
    // Each request waits for the answer to the one before, so the result is the sum of 1000 round
    // trips and not the time of a parallel burst.
    for (let count = 0; count < REQUESTS; count++) await request()
  })

/**
 * Measures the time until this many messages were received. `connect` opens the connection, calls `onFrame`
 * for each message, and returns a function that closes the connection.
 */
const receive = (frames: number, connect: (onFrame: () => void) => () => void) =>
  timeOf(
    () =>
      new Promise((resolve) => {
        let count = 0
        // `connect` must return before it calls `onFrame` for the last message, because `close`
        // has no value until then.
        const close = connect(() => {
          if (++count < frames) return
          close()
          resolve()
        })
      }),
  )

interface Stream {
  url: string
  frames: number
}

const measurements = {
  httpClient: () => repeat(() => http_default.post(path, {})),
  fetch: () => {
    const url = http_default.instance.getUri({ url: path })
    const request = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: '{}' }
    return repeat(async () => (await fetch(url, request)).json())
  },
  socketClient: ({ url, frames }: Stream) =>
    receive(frames, (onFrame) => {
      const socket = new SocketClient('', { url })
      socket.bindMessage(onFrame)
      return () => socket.destroy()
    }),
  webSocket: ({ url, frames }: Stream) =>
    receive(frames, (onFrame) => {
      const socket = new WebSocket(url)
      socket.onmessage = onFrame
      return () => socket.close()
    }),
}

declare global {
  interface Window {
    measurements: typeof measurements
  }
}

window.measurements = measurements
http_default.resolveReadyPromise()
