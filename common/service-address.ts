/** Where the service hands out files. Anywhere else under its port, a mere GET may act for the signed-in user. */
const FILES = /^\/api\/resource(\/[^/.;\\][^/;\\]*)+$/

/** A dot, slash, backslash, semicolon or percent sign, which some servers decode before they follow the path. */
const DISGUISED = /%(2[5ef]|3b|5c)/i

/**
 * Whether an address asks the service for anything but a file. This machine has more names than any list could
 * hold, so the port alone tells.
 */
export function callsService(address: string, servicePort: number): boolean {
  const { port, pathname } = new URL(address)
  return Number(port) === servicePort && (!FILES.test(pathname) || DISGUISED.test(pathname))
}
