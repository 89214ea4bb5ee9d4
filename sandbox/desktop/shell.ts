import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { access } from 'node:fs/promises'
import type { Shell } from 'electron'

const openers: Partial<Record<NodeJS.Platform, string>> = { darwin: 'open', win32: 'explorer.exe' }

async function open(target: string): Promise<void> {
  const opener = spawn(openers[process.platform] ?? 'xdg-open', [target], { stdio: 'ignore', detached: true })
  opener.unref()
  await once(opener, 'spawn')
}

export const shell: Pick<Shell, 'openExternal' | 'openPath'> = {
  openExternal: open,
  async openPath(path) {
    try {
      await access(path)
      await open(path)
      return ''
    } catch (error) {
      return String(error)
    }
  },
}
