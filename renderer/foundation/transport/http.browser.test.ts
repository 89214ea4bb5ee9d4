/*
 * Checks that a storage event moves the shared client to the stored port.
 */
import { expect, test } from 'vitest'
import { storage } from '../platform/storage'
import { http_default } from './http'

test('if another window stores a new port of the engine, the HTTP client uses this port', () => {
  storage.set('route_port', 14_567)
  // Browsers don't send this event to the window that stored the value.
  dispatchEvent(new StorageEvent('storage', { key: 'route_port' }))
  expect(http_default.instance.defaults.baseURL).toBe('http://localhost:14567')
})
