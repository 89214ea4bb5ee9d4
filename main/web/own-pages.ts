import { windowBaseUrl } from '../base/paths'

const own = new URL(windowBaseUrl)

export const ownOrigin = windowBaseUrl.slice(0, -1)

/**
 * Whether an address belongs to one of the client's own pages. Only these pages may call Electron's main
 * process.
 */
export function isClientPage(address: string | undefined): boolean {
  if (!address || !URL.canParse(address)) return false
  const { protocol, host } = new URL(address)
  return protocol === own.protocol && host === own.host
}
