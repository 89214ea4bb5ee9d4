import { expect, test } from 'vitest'
import { findReleaseErrors } from './release-settings.ts'

const release = {
  conf: 'remote_addr: https://console.test/\nupdate_feed_url: " https://updates.test/quorvix"',
  resources: ['7zr.exe', 'conf.yaml', 'python_core.7z', 'python_core.7z.sha256.txt'],
  consoleOrigin: 'https://console.test',
  downloadFeed: 'https://updates.test/',
}

test.each([
  ['all that it needs', {}, []],
  ['no feed of its own', { conf: 'remote_addr: http://10.0.0.7:8080/' }, []],
  ['nothing unpacked', { resources: ['conf.yaml'] }, ['python_core.7z', '7zr.exe']],
  [
    'an archive without its mark',
    { resources: ['7zr.exe', 'python_core.7z'] },
    ['lacks python_core.7z.sha256.txt'],
  ],
  ['the settings of development', { conf: 'remote_addr: http://localhost:13159/' }, ['remote_addr']],
  ['no settings', { conf: '' }, ['remote_addr']],
  ...['http://updates.test/', 'ftp://updates.test/', 'updates.test/https://', 'https://updates.example/'].map(
    (feed): [string, object, string[]] => [
      `the feed ${feed}`,
      { conf: `remote_addr: https://console.test/\nupdate_feed_url: ${feed}` },
      ['update_feed_url'],
    ],
  ),
  [
    'placeholders for its services',
    { consoleOrigin: 'https://console.quorvix.example', downloadFeed: 'https://download.quorvix.example/' },
    ['CONSOLE_ORIGIN', 'DOWNLOAD_FEED'],
  ],
])('a release with %s', (_what, change, faults) => {
  expect(findReleaseErrors({ ...release, ...change })).toEqual(
    faults.map((part) => expect.stringContaining(part)),
  )
})
