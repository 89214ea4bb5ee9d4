import { parse } from 'yaml'

/** Whoever answers at the feed's address supplies the installer, so a release must know whom it talks to. */
export function checkReleaseSettings(confText: string): void {
  const feed = String(parse(confText)?.update_feed_url ?? '').trim()
  if (feed && URL.parse(feed)?.protocol !== 'https:') {
    throw new Error(`update_feed_url in resources/conf.yaml must be an https address, not ${feed}`)
  }
}
