import { parse } from 'yaml'

export interface Release {
  /** The text of `conf.yaml`. */
  conf: string
  /** The names in the resources folder. */
  resources: string[]
  /** What `main/deployment.ts` names. */
  consoleOrigin: string
  downloadFeed: string
}

/** Neither this machine nor a placeholder: an address that users can reach. */
function isDeployed(address: string): boolean {
  const host = URL.parse(address)?.hostname ?? ''
  return host !== '' && !/^(localhost|127\..*|\[::1\])$|\.example$/.test(host)
}

/** Whoever answers at the feed's address supplies the installer, so a release must know whom it talks to. */
const isSafeFeed = (address: string) => isDeployed(address) && URL.parse(address)?.protocol === 'https:'

function missingFiles(resources: string[]): string[] {
  const packages = resources.filter((name) => name.endsWith('.7z'))
  const marks = packages.map((name) => `${name}.sha256.txt`)
  return [
    ...(packages.includes('python_core.7z') ? [] : ["the engine's package python_core.7z"]),
    ...['7zr.exe', ...marks].filter((name) => !resources.includes(name)),
  ].map((name) => `resources/ lacks ${name}`)
}

/** Why no release can be made yet; nothing when all is there. */
export function releaseFaults({ conf, resources, consoleOrigin, downloadFeed }: Release): string[] {
  const { remote_addr, update_feed_url } = parse(conf) ?? {}
  const feed = String(update_feed_url ?? '').trim()
  return [
    ...missingFiles(resources),
    ...(isDeployed(String(remote_addr)) ? [] : [`remote_addr in resources/conf.yaml is ${remote_addr}`]),
    ...(!feed || isSafeFeed(feed) ? [] : [`update_feed_url in resources/conf.yaml is ${feed}`]),
    ...(isDeployed(consoleOrigin) ? [] : [`CONSOLE_ORIGIN in main/deployment.ts is ${consoleOrigin}`]),
    ...(isSafeFeed(downloadFeed) ? [] : [`DOWNLOAD_FEED in main/deployment.ts is ${downloadFeed}`]),
  ]
}
