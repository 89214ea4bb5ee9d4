import axios, { AxiosError, type AxiosResponse } from 'axios'
import { expect, test } from 'vitest'
import { ReportedError } from '@/foundation/page/failures'
import { http_default } from '@/foundation/transport/http'
import { post } from './request'

const password = 'opensesame'

test.each<[string, Partial<AxiosResponse> | undefined, object]>([
  [
    'the result code 600000',
    { data: { code: 600000, message: 'Taken' } },
    { code: '600000', message: 'Taken', isTemporary: false },
  ],
  [
    'the result code 500',
    { data: { code: '500', msg: 'Busy' } },
    { code: '500', message: 'Busy', isTemporary: true },
  ],
  ['the HTTP status 404', { status: 404 }, { code: '', isTemporary: false, httpStatus: 404 }],
  ['the HTTP status 503', { status: 503 }, { code: '', isTemporary: true, httpStatus: 503 }],
  ['missing', undefined, { code: '', message: expect.stringContaining('Network'), isTemporary: true }],
])(
  'if the response to a request is %s, the error contains the reason but not the sent data',
  async (_, response, expectedError) => {
    axios.defaults.adapter = async (config) => {
      const answer = response && { status: 200, statusText: '', headers: {}, config, data: null, ...response }
      if (answer?.status === 200) return answer
      throw new AxiosError('Failed', undefined, config, undefined, answer)
    }
    http_default.init()
    http_default.resolveReadyPromise()
    const failure = await post('/api/any', { password }).catch((error) => error)
    expect(failure).toBeInstanceOf(ReportedError)
    expect(failure).toMatchObject(expectedError)
    expect(JSON.stringify(failure)).not.toContain(password)
  },
)
