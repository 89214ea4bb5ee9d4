import { parse } from 'yaml'

export interface Release {
  /** The text of the file `resources/conf.yaml`. */
  conf: string
  /** The names of the files in the folder `resources/`. */
  resources: string[]
  /** The addresses of the remote server and the update server, as defined in `main/deployment.ts`. */
  consoleOrigin: string
  downloadFeed: string
}

/**
 * Whether users can reach this address. The address must not lead to this computer, and must not be a
 * placeholder.
 */
function isReachableByUsers(address: string): boolean {
  const host = URL.parse(address)?.hostname ?? ''
  return host !== '' && !/^(localhost|127\..*|\[::1\])$|\.example$/.test(host)
}

/**
 * Whether updates can be downloaded safely from this address. It has to use HTTPS, because the update server
 * provides the installer that users will run.
 */
const isSafeFeed = (address: string) =>
  isReachableByUsers(address) && URL.parse(address)?.protocol === 'https:'

function missingFiles(resources: string[]): string[] {
  const packages = resources.filter((name) => name.endsWith('.7z'))
  const checksumFiles = packages.map((name) => `${name}.sha256.txt`)
  return [
    ...(packages.includes('python_core.7z') ? [] : ["the engine's package python_core.7z"]),
    ...['7zr.exe', ...checksumFiles].filter((name) => !resources.includes(name)),
  ].map((name) => `resources/ lacks ${name}`)
}

/** Returns the reasons why a release can't be built yet. The list is empty if everything is ready. */
export function findReleaseErrors({ conf, resources, consoleOrigin, downloadFeed }: Release): string[] {
  const { remote_addr, update_feed_url } = parse(conf) ?? {}
  const feed = String(update_feed_url ?? '').trim()
  return [
    ...missingFiles(resources),
    ...(isReachableByUsers(String(remote_addr))
      ? []
      : [`remote_addr in resources/conf.yaml is ${remote_addr}`]),
    ...(!feed || isSafeFeed(feed) ? [] : [`update_feed_url in resources/conf.yaml is ${feed}`]),
    ...(isReachableByUsers(consoleOrigin)
      ? []
      : [`CONSOLE_ORIGIN in main/deployment.ts is ${consoleOrigin}`]),
    ...(isSafeFeed(downloadFeed) ? [] : [`DOWNLOAD_FEED in main/deployment.ts is ${downloadFeed}`]),
  ]
}
