/*
 * Follows failures along both paths: those the user knows about end silently in
 * `rethrowUnlessReported`, while others are thrown again and reach the global handler, which logs
 * them and shows a message.
 */
import { expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { rethrowUnlessReported, reportUnhandledFailures, ReportedError } from './failures'
import { message } from './feedback'
import { RequestError } from '../transport/request-error'

// The first entry is ignored because it is no `Error`, the cancelled action because of its name.
test.each([
  ['an error response of the account server', { code: '500', data: null }],
  ['a failed request', new RequestError('Network Error', '', true)],
  ['a cancelled action', new DOMException('', 'AbortError')],
  ['an error that was already displayed', new ReportedError('The name is taken')],
])('rethrowUnlessReported ignores errors that the user already knows about: %s', async (_title, failure) => {
  await expect(Promise.reject(failure).catch(rethrowUnlessReported)).resolves.toBeUndefined()
})

test('if a click handler fails unexpectedly, the error is logged and an error message appears', async () => {
  const unexpectedError = new TypeError('x is undefined')
  await expect(Promise.reject(unexpectedError).catch(rethrowUnlessReported)).rejects.toBe(unexpectedError)

  const log = vi.spyOn(console, 'error').mockReturnValue()
  const toast = vi.spyOn(message, 'error')
  // The handler returns its rejected promise, which lets Vue pass the failure to
  // `app.config.errorHandler`. This happens asynchronously, so the test has to wait for the log
  // entry.
  const app = createApp(() => h('button', { onClick: () => Promise.reject(unexpectedError) }))
  reportUnhandledFailures(app)
  const host = document.createElement('div')
  app.mount(host)
  host.querySelector('button')?.click()
  await vi.waitFor(() => expect(log).toHaveBeenCalledWith(unexpectedError))
  expect(toast).toHaveBeenCalledOnce()
  app.unmount()
})
