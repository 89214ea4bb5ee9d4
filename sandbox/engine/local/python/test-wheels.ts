import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { devNull, tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, vi } from 'vitest'

const WRITE_ZIP = `
import json, sys, zipfile
with zipfile.ZipFile(sys.argv[1], 'w') as wheel:
    for name, text in json.loads(sys.argv[2]).items():
        wheel.writestr(name, text)
`

/**
 * Lets tests install Python packages without a network. Creates an empty package index, which pip uses until
 * all tests of the file have ended. Returns a function that adds a package to this index.
 */
export function useLocalWheels() {
  const folder = mkdtempSync(join(tmpdir(), 'quorvix-wheels-'))
  vi.stubEnv('PIP_CONFIG_FILE', devNull).stubEnv('PIP_NO_INDEX', '1').stubEnv('PIP_FIND_LINKS', folder)
  afterAll(() => {
    vi.unstubAllEnvs()
    rmSync(folder, { recursive: true })
  })

  return (name: string, version: string, sources: Record<string, string>): void => {
    const notes = `${name}-${version}.dist-info`
    const files = {
      ...sources,
      [`${notes}/METADATA`]: `Metadata-Version: 2.1\nName: ${name}\nVersion: ${version}\n`,
      [`${notes}/WHEEL`]: 'Wheel-Version: 1.0\nRoot-Is-Purelib: true\nTag: py3-none-any\n',
    }
    const record = [...Object.keys(files), `${notes}/RECORD`].map((file) => `${file},,\n`).join('')
    const wheel = join(folder, `${name}-${version}-py3-none-any.whl`)
    execFileSync('python3', [
      '-c',
      WRITE_ZIP,
      wheel,
      JSON.stringify({ ...files, [`${notes}/RECORD`]: record }),
    ])
  }
}
