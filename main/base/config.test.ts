/*
 * Writes small YAML texts to temporary files and checks what `readConfig` returns or throws for
 * them.
 */
import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { readConfig } from './config'

vi.mock('electron', () => ({}))

function writeConfig(text: string): string {
  const path = join(mkdtempSync(join(tmpdir(), 'quorvix-')), 'conf.yaml')
  writeFileSync(path, text)
  return path
}

test('readConfig also returns settings that the main process does not use', () => {
  expect(readConfig(writeConfig('offline_mode: true\nengine: { threads: 4 }\n'))).toEqual({
    offline_mode: true,
    engine: { threads: 4 },
  })
  // YAML with nothing but a comment parses to null, which `readConfig` turns into an empty object.
  expect(readConfig(writeConfig('# all as it comes\n'))).toEqual({})
})

// The first text is broken YAML. The others parse, but to a string and a list.
test.each(['key: [1', 'just words', '- a\n- b\n'])(
  'readConfig throws an error if the file contains no valid settings: %j',
  (text) => {
    expect(() => readConfig(writeConfig(text))).toThrow()
  },
)
