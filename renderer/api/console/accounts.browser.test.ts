import axios, { AxiosError, type InternalAxiosRequestConfig } from 'axios'
import { beforeEach, expect, test, vi } from 'vitest'
import { message } from '@/foundation/page/feedback'
import { getTenantList, logout } from '@/api/console/accounts'
import { setAuthBaseUrl } from '@/foundation/transport/auth-http'

const toast = vi.spyOn(message, 'error')
let request: InternalAxiosRequestConfig

function respondWith(data: unknown, status = 200, statusText = 'OK') {
  axios.defaults.adapter = async (config) => {
    request = config
    const response = { data, status, statusText, headers: {}, config }
    if (status < 400) return response
    throw new AxiosError('Request failed', undefined, config, undefined, response)
  }
}

beforeEach(() => {
  toast.mockReset()
})

test.each([
  [{ code: '0000', message: 'Refused' }, 'Refused'],
  [{ code: 200, msg: 'Refused' }, 'Refused'],
  [{ code: '500' }, 'Service Error'],
  ['<html>', 'Service Error'],
])('if the response to a sign-out is %j, the client shows the error "%s"', async (envelope, text) => {
  respondWith(envelope)
  await expect(logout()).rejects.toEqual(envelope)
  expect(toast.mock.calls).toEqual([[text]])
})

test('if a sign-out fails with the HTTP status 502, one error message shows this status', async () => {
  respondWith('', 502, 'Bad Gateway')
  await expect(logout()).rejects.toEqual(new Error('502 Bad Gateway'))
  expect(toast.mock.calls).toEqual([['502 Bad Gateway']])
})

test("account requests contain the page's language in the header Accept-Language", async () => {
  axios.defaults.adapter = async (config) => {
    request = config
    throw new AxiosError('Network Error', 'ERR_NETWORK', config)
  }
  await expect(logout()).rejects.toThrow('The service does not answer')
  expect(request.headers.get('Accept-Language')).toBe('en-US')
})

test('setAuthBaseUrl stores the server address and uses it for the next request', async () => {
  respondWith({ code: '000000', data: [] })
  setAuthBaseUrl('http://localhost:5000/api')
  await getTenantList()
  expect(axios.getUri(request)).toBe('http://localhost:5000/api/rpa-auth/tenant/list')
  expect(localStorage.getItem('authBaseUrl')).toBe('http://localhost:5000/api')
  setAuthBaseUrl('')
  await getTenantList('token')
  expect(axios.getUri(request)).toBe('/api/rpa-auth/tenant/list?tempToken=token')
})

test('getTenantList returns the workspace type enterprise_pro as enterprise', async () => {
  const types = ['enterprise_pro', 'professional', undefined]
  respondWith({ code: '000000', data: types.map((tenantType) => ({ id: '1', name: 'A', tenantType })) })
  expect((await getTenantList()).map(({ tenantType }) => tenantType)).toEqual([
    'enterprise',
    'professional',
    undefined,
  ])
})
