import { getBrowserContext } from './chromium'
import { webRequest } from './web-request'

/** Maps Electron's names of permissions to Playwright's. Other permissions can't be set in Chromium. */
const permissions = new Map([
  ['clipboard-read', 'clipboard-read'],
  ['clipboard-sanitized-write', 'clipboard-write'],
  ['local-network-access', 'local-network-access'],
  ['geolocation', 'geolocation'],
  ['notifications', 'notifications'],
])

interface PageContents {
  getURL(): string
}
type CheckHandler = (contents: PageContents | null, permission: string, origin: string) => boolean
type RequestHandler = (
  contents: PageContents,
  permission: string,
  callback: (isGranted: boolean) => void,
) => void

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

  async #isGranted(contents: PageContents, permission: string): Promise<boolean> {
    if (this.#check?.(contents, permission, contents.getURL())) return true
    const request = this.#request
    return !request || new Promise((resolve) => request(contents, permission, resolve))
  }

  /**
   * Asks the application which permissions a page gets, and grants them in Chromium. This has to happen
   * before the page is loaded, because Chromium doesn't ask the application later.
   */
  async grantPermissions(url: string, origin: string): Promise<void> {
    const contents = { getURL: () => url }
    const granted: string[] = []
    for (const [permission, name] of permissions) {
      if (await this.#isGranted(contents, permission)) granted.push(name)
    }
    await getBrowserContext().grantPermissions(granted, { origin })
  }
}

export const defaultSession = new DefaultSession()

export const session = {
  defaultSession,
  /**
   * The update library requests its own session. An empty object is enough, because the library's requests
   * use neither cookies nor a cache.
   */
  fromPartition: () => ({}),
}
