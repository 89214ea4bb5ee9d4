/*
 * Tests the release check with a table of cases. Each case replaces some fields of a release
 * without errors and lists a part of each expected message.
 */
import { expect, test } from 'vitest'
import { findReleaseErrors } from './release-settings.ts'

/**
 * The quotes in the YAML text keep the space before the feed's address, so this also tests that
 * `findReleaseErrors` trims it.
 */
const release = {
  conf: 'remote_addr: https://console.test/\nupdate_feed_url: " https://updates.test/quorvix"',
  resources: ['7zr.exe', 'conf.yaml', 'python_core.7z', 'python_core.7z.sha256.txt'],
  consoleOrigin: 'https://console.test',
  downloadFeed: 'https://updates.test/',
}

// With only `conf.yaml` in the resources, no checksum file is reported, because those names are
// derived from the packages that are present.
test.each([
  ['no message for a complete release', {}, []],
  ['no message if conf.yaml contains no update server', { conf: 'remote_addr: http://10.0.0.7:8080/' }, []],
  ['missing files of the engine', { resources: ['conf.yaml'] }, ['python_core.7z', '7zr.exe']],
  [
    'a missing checksum file',
    { resources: ['7zr.exe', 'python_core.7z'] },
    ['lacks python_core.7z.sha256.txt'],
  ],
  [
    'a remote server on the local computer',
    { conf: 'remote_addr: http://localhost:13159/' },
    ['remote_addr'],
  ],
  ['a missing address of the remote server', { conf: '' }, ['remote_addr']],
  ...['http://updates.test/', 'ftp://updates.test/', 'updates.test/https://', 'https://updates.example/'].map(
    (feed): [string, object, string[]] => [
      `the update server ${feed}`,
      { conf: `remote_addr: https://console.test/\nupdate_feed_url: ${feed}` },
      ['update_feed_url'],
    ],
  ),
  [
    'placeholders instead of server addresses',
    { consoleOrigin: 'https://console.quorvix.example', downloadFeed: 'https://download.quorvix.example/' },
    ['CONSOLE_ORIGIN', 'DOWNLOAD_FEED'],
  ],
])(
  'findReleaseErrors returns one message for each problem of a release: %s',
  (_problem, change, messageParts) => {
    // A change replaces whole fields, so a new `conf` must repeat `remote_addr`. The number and
    // order of messages must match too.
    expect(findReleaseErrors({ ...release, ...change })).toEqual(
      messageParts.map((part) => expect.stringContaining(part)),
    )
  },
)
