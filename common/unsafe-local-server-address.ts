/**
 * Matches the paths under which the engine's local server only returns files. A GET request to any other path
 * may change data on behalf of the signed-in user.
 */
const FILES = /^\/api\/resource(\/[^/.;\\][^/;\\]*)+$/

/**
 * Matches an encoded dot, slash, backslash, semicolon or percent sign. Some servers decode these characters
 * before they resolve a path, so the path may lead somewhere else than it seems.
 */
const DISGUISED = /%(2[5ef]|3b|5c)/i

/**
 * Whether a request to this address could make the engine's local server do more than return a file. Only the
 * port is compared, because the local computer has too many names and addresses to list them all.
 */
export function isUnsafeLocalServerAddress(address: string, serverPort: number): boolean {
  const { port, pathname } = new URL(address)
  return Number(port) === serverPort && (!FILES.test(pathname) || DISGUISED.test(pathname))
}
