import { spawn } from 'node:child_process'
import { mkdirSync, readdirSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { root } from './paths.ts'

/** If no data is received for this time, the download is cancelled. */
const STALL_LIMIT_MS = 15_000

export const electronFolder = join(root, 'node_modules/electron')

function sizeOf(folder: string): number {
  try {
    return readdirSync(folder, { recursive: true, encoding: 'utf8' }).reduce(
      (sum, name) => sum + (statSync(join(folder, name), { throwIfNoEntry: false })?.size ?? 0),
      0,
    )
  } catch {
    // The installer may move or delete the folder at the same time. Then reading the folder fails.
    return 0
  }
}

/**
 * Downloads Electron with Electron's own installer, and cancels the download if it makes no progress.
 * Resolves to whether Electron was installed.
 */
export async function downloadElectron(): Promise<boolean> {
  const download = join(electronFolder, 'download')
  mkdirSync(download, { recursive: true })
  const installer = spawn(process.execPath, [join(electronFolder, 'install.js')], {
    stdio: 'ignore',
    // The installer writes its temporary files into this folder, so that the progress can be measured.
    env: { ...process.env, TMPDIR: download, TEMP: download, TMP: download },
  })
  const ended = new Promise<number | null>((resolve) => installer.on('close', resolve))
  const watch = new AbortController()
  void ended.then(() => watch.abort())

  let [size, grownAt] = [0, Date.now()]
  process.stdout.write('Fetching Electron …')
  while (!watch.signal.aborted) {
    await sleep(500, undefined, { signal: watch.signal }).catch(() => {})
    const now = sizeOf(download) + sizeOf(join(electronFolder, 'dist'))
    if (now !== size) [size, grownAt] = [now, Date.now()]
    if (size > 1e6) process.stdout.write(`\rFetching Electron … ${Math.round(size / 1e6)} MB`)
    if (Date.now() - grownAt > STALL_LIMIT_MS) installer.kill()
  }
  process.stdout.write('\n')
  rmSync(download, { recursive: true, force: true })
  return (await ended) === 0
}
