/*
 * Compares the time to receive 10,000 frames through `SocketClient` and through a bare WebSocket,
 * both in the same shared page and from the same local server.
 */
import { serveLongLog } from './serve-long-log.ts'
import type { Benchmark } from './benchmark.ts'
import { openRequestBenchmarkPage } from './services.ts'

const FRAMES = 10_000

/**
 * Keeping the promise lets later measurements reuse the server that the first one started.
 */
let flood: Promise<string> | undefined
const startRun = async () => ({ url: await (flood ??= serveLongLog(FRAMES)), frames: FRAMES })

export const socketClient: Benchmark = {
  name: '10,000 frames through the socket client / a bare WebSocket',
  limit: 1.3,
  measure: async () =>
    (await openRequestBenchmarkPage()).evaluate(
      (run) => window.measurements.socketClient(run),
      await startRun(),
    ),
  baseline: async () =>
    (await openRequestBenchmarkPage()).evaluate(
      (run) => window.measurements.webSocket(run),
      await startRun(),
    ),
}
