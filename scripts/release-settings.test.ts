import { expect, test } from 'vitest'
import { checkReleaseSettings } from './release-settings.ts'

test.each(['http://localhost:13160/download/', 'ftp://updates.example/', 'updates.example/https://'])(
  'no release with the feed %s',
  (feed) =>
    expect(() => checkReleaseSettings(`update_feed_url: ${feed}`)).toThrow('must be an https address'),
)

test.each(['update_feed_url: " https://updates.example/quorvix"', 'update_feed_url:', ''])(
  'a release may have the settings %j',
  (settings) => expect(() => checkReleaseSettings(settings)).not.toThrow(),
)
