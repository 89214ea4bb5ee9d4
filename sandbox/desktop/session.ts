import { browser } from './chromium'
import { webRequest } from './web-request'

/** Electron's names of the permissions that Chromium can be told of, with Playwright's. */
const permissions = new Map([
  ['clipboard-read', 'clipboard-read'],
  ['clipboard-sanitized-write', 'clipboard-write'],
  ['local-network-access', 'local-network-access'],
  ['geolocation', 'geolocation'],
  ['notifications', 'notifications'],
])

interface Asking {
  getURL(): string
}
type CheckHandler = (contents: Asking | null, permission: string, origin: string) => boolean
type RequestHandler = (contents: Asking, permission: string, callback: (isGranted: boolean) => void) => void

class DefaultSession {
  readonly webRequest = webRequest
  #check: CheckHandler | null = null
  #request: RequestHandler | null = null

  setPermissionCheckHandler(handler: CheckHandler | null): void {
    this.#check = handler
  }

  setPermissionRequestHandler(handler: RequestHandler | null): void {
    this.#request = handler
  }

  async #isGranted(contents: Asking, permission: string): Promise<boolean> {
    if (this.#check?.(contents, permission, contents.getURL())) return true
    const request = this.#request
    return !request || new Promise((resolve) => request(contents, permission, resolve))
  }

  /** Chromium asks nobody later on, so what a page may do is settled before it loads. */
  async grantPermissions(url: string, origin: string): Promise<void> {
    const contents = { getURL: () => url }
    const granted: string[] = []
    for (const [permission, name] of permissions) {
      if (await this.#isGranted(contents, permission)) granted.push(name)
    }
    await browser().grantPermissions(granted, { origin })
  }
}

export const defaultSession = new DefaultSession()

export const session = {
  defaultSession,
  /** The update client asks for one of its own, but its requests need nothing that a session keeps. */
  fromPartition: () => ({}),
}
