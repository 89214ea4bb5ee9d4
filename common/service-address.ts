/**
 * Paths under which the local service only returns files. A GET request to any other path may change data
 * on behalf of the signed-in user.
 */
const FILES = /^\/api\/resource(\/[^/.;\\][^/;\\]*)+$/

/**
 * Matches an encoded dot, slash, backslash, semicolon or percent sign. Some servers decode these characters
 * before they resolve the path, so the real path may be a different one.
 */
const DISGUISED = /%(2[5ef]|3b|5c)/i

/**
 * Whether a request to this address would call the local service for anything but a file. Only the port is
 * compared, because a computer has too many host names for a complete list.
 */
export function callsLocalService(address: string, servicePort: number): boolean {
  const { port, pathname } = new URL(address)
  return Number(port) === servicePort && (!FILES.test(pathname) || DISGUISED.test(pathname))
}
