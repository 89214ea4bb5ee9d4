import axios, { AxiosError, type AxiosResponse } from 'axios'
import { expect, test } from 'vitest'
import { ReportedError } from '@/foundation/page/failures'
import { http_default } from '@/foundation/transport/http'
import { post } from './request'

const password = 'opensesame'

test.each<[string, Partial<AxiosResponse> | undefined, object]>([
  [
    'is refused',
    { data: { code: 600000, message: 'Taken' } },
    { code: '600000', message: 'Taken', isTemporary: false },
  ],
  [
    'meets a service that broke down',
    { data: { code: '500', msg: 'Busy' } },
    { code: '500', message: 'Busy', isTemporary: true },
  ],
  ['is refused by its status', { status: 404 }, { code: '', isTemporary: false, httpStatus: 404 }],
  ['comes while the engine starts', { status: 503 }, { code: '', isTemporary: true, httpStatus: 503 }],
  ['gets no answer', undefined, { code: '', message: expect.stringContaining('Network'), isTemporary: true }],
])('a request that %s rejects with what that means, and not with what it sent', async (_, given, meaning) => {
  axios.defaults.adapter = async (config) => {
    const answer = given && { status: 200, statusText: '', headers: {}, config, data: null, ...given }
    if (answer?.status === 200) return answer
    throw new AxiosError('Failed', undefined, config, undefined, answer)
  }
  http_default.init()
  http_default.resolveReadyPromise()
  const failure = await post('/api/any', { password }).catch((error) => error)
  expect(failure).toBeInstanceOf(ReportedError)
  expect(failure).toMatchObject(meaning)
  expect(JSON.stringify(failure)).not.toContain(password)
})
