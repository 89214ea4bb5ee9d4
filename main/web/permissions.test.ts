/*
 * Tests which permissions pages get, by catching the check handler in a fake session and calling
 * it directly.
 */
import { expect, test, vi } from 'vitest'
import { restrictPagePermissions } from './permissions'

type Check = (contents: null, permission: string, origin: string) => boolean

const { handlers } = vi.hoisted(() => ({ handlers: { check: undefined as Check | undefined } }))
vi.mock('electron', () => ({
  app: { isPackaged: true, getAppPath: () => '/app', getPath: () => '/work' },
  session: {
    defaultSession: {
      // Must exist, because `restrictPagePermissions` registers both handlers, but the tests don't
      // use it.
      setPermissionRequestHandler: () => {},
      setPermissionCheckHandler: (check: Check) => (handlers.check = check),
    },
  },
}))

// Both the permission and the origin must fit: `fullscreen` fails for a foreign origin,
// `geolocation` even for an own page.
test.each([
  ['fullscreen', 'rpa://localhost/', true],
  ['fullscreen', 'https://example.com/', false],
  ['local-network', 'rpa://localhost/', true],
  ['geolocation', 'rpa://localhost/', false],
])('the browser permission %s is granted to pages of the origin %s: %s', (permission, origin, isGranted) => {
  restrictPagePermissions()
  expect(handlers.check?.(null, permission, origin)).toBe(isGranted)
})
