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
])('%j is a failure, told as %s', async (envelope, text) => {
  respondWith(envelope)
  await expect(logout()).rejects.toEqual(envelope)
  expect(toast.mock.calls).toEqual([[text]])
})

test('an HTTP error is told once, and its failure holds nothing of the request', async () => {
  respondWith('', 502, 'Bad Gateway')
  await expect(logout()).rejects.toEqual(new Error('502 Bad Gateway'))
  expect(toast.mock.calls).toEqual([['502 Bad Gateway']])
})

test('a request names the language of the page, and one without an answer is told in it', async () => {
  axios.defaults.adapter = async (config) => {
    request = config
    throw new AxiosError('Network Error', 'ERR_NETWORK', config)
  }
  await expect(logout()).rejects.toThrow('The service does not answer')
  expect(request.headers.get('Accept-Language')).toBe('en-US')
})

test('the base address counts from the next request on, and for later pages', async () => {
  respondWith({ code: '000000', data: [] })
  setAuthBaseUrl('http://localhost:5000/api')
  await getTenantList()
  expect(axios.getUri(request)).toBe('http://localhost:5000/api/rpa-auth/tenant/list')
  expect(localStorage.getItem('authBaseUrl')).toBe('http://localhost:5000/api')
  setAuthBaseUrl('')
  await getTenantList('token')
  expect(axios.getUri(request)).toBe('/api/rpa-auth/tenant/list?tempToken=token')
})

test('kinds of enterprises are one type of workspace', async () => {
  const types = ['enterprise_pro', 'professional', undefined]
  respondWith({ code: '000000', data: types.map((tenantType) => ({ id: '1', name: 'A', tenantType })) })
  expect((await getTenantList()).map(({ tenantType }) => tenantType)).toEqual([
    'enterprise',
    'professional',
    undefined,
  ])
})
