import { spawnSync } from 'node:child_process'
import { mkdirSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { join, relative } from 'node:path'

const KNOCK =
  'require("net").connect(process.argv[1]).on("connect", () => process.exit(0)).on("error", () => process.exit(1))'

function lockAddress(folder: string): string {
  if (process.platform === 'win32') return `\\\\.\\pipe\\${folder.replace(/\W/g, '-')}`
  // The system allows about a hundred characters.
  return relative('', join(folder, 'instance.lock'))
}

/**
 * One instance for each folder. The lock is a socket on which the first listens: it ends with its process,
 * however that ends, and a second instance makes itself known by connecting.
 */
export function takeInstanceLock(folder: string, onSecondInstance: () => void): boolean {
  mkdirSync(folder, { recursive: true })
  const address = lockAddress(folder)
  const listen = () => {
    const server = createServer((socket) => {
      socket.destroy()
      onSecondInstance()
    })
    // A taken address shows at once in `listening`.
    server.on('error', () => {})
    server.listen(address).unref()
    return server.listening
  }
  if (listen()) return true
  if (spawnSync(process.execPath, ['-e', KNOCK, address]).status === 0) return false
  rmSync(address, { force: true })
  return listen()
}
