/*
 * Runs a real request through `http_default` with a fake adapter and fake timers. The test itself
 * decides when the response body delivers data, first slowly but steadily, then not at all.
 */
import type { InternalAxiosRequestConfig } from 'axios'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createRecordStreamOptions } from './record-stream-options'
import { http_default } from './http'

test('a streamed response fails only if no data arrives for 20 seconds', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // Each request creates a new stream, whose `start` runs at once and replaces this controller.
  let bodyController!: ReadableStreamDefaultController<Uint8Array>
  const cancel = vi.fn()
  http_default.instance.defaults.adapter = async (config: InternalAxiosRequestConfig) => ({
    data: new ReadableStream<Uint8Array>({
      start: (controller) => void (bodyController = controller),
      cancel,
    }),
    status: 200,
    statusText: 'OK',
    headers: {},
    config,
  })
  http_default.resolveReadyPromise()
  const records: unknown[] = []
  const send = () =>
    http_default.post(
      '/',
      null,
      createRecordStreamOptions(async (more) => void records.push(...more)),
    )

  const slow = send()
  // The parts arrive after 15, 30 and 45 seconds. The total exceeds the limit of 20 seconds, but
  // no single gap does.
  for (const part of ['{"code":"0000","data":"[', '{\\"a\\":1}', ',{\\"a\\":2}]"}']) {
    await vi.advanceTimersByTimeAsync(15_000)
    bodyController.enqueue(new TextEncoder().encode(part))
  }
  bodyController.close()
  expect(await slow).toEqual({ code: '0000' })
  expect(records).toEqual([{ a: 1 }, { a: 2 }])

  // The expectation is attached before the clock moves, so the rejection is already handled when
  // it occurs.
  const silent = expect(send()).rejects.toMatchObject({ isAxiosError: true })
  await vi.advanceTimersByTimeAsync(20_000)
  await silent
  // The connection was closed, so that it doesn't block other requests.
  expect(cancel).toHaveBeenCalledOnce()
})
