import { expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { rethrowUnlessReported, reportUnhandledFailures, ReportedError } from './failures'
import { message } from './feedback'
import { RequestError } from '../transport/request-error'

test.each([
  ['a refusal of the account service', { code: '500', data: null }],
  ['a failed request', new RequestError('Network Error', '', true)],
  ['an action that was called off', new DOMException('', 'AbortError')],
  ['a failure that was told', new ReportedError('The name is taken')],
])('%s needs no more words', async (_case, failure) => {
  await expect(Promise.reject(failure).catch(rethrowUnlessReported)).resolves.toBeUndefined()
})

test('a fault of the client passes, is logged and told', async () => {
  const fault = new TypeError('x is undefined')
  await expect(Promise.reject(fault).catch(rethrowUnlessReported)).rejects.toBe(fault)

  const log = vi.spyOn(console, 'error').mockReturnValue()
  const toast = vi.spyOn(message, 'error')
  const app = createApp(() => h('button', { onClick: () => Promise.reject(fault) }))
  reportUnhandledFailures(app)
  const host = document.createElement('div')
  app.mount(host)
  host.querySelector('button')?.click()
  await vi.waitFor(() => expect(log).toHaveBeenCalledWith(fault))
  expect(toast).toHaveBeenCalledOnce()
  app.unmount()
})
