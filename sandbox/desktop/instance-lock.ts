import { spawnSync } from 'node:child_process'
import { mkdirSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { join, relative } from 'node:path'

const CONNECT_SCRIPT =
  'require("net").connect(process.argv[1]).on("connect", () => process.exit(0)).on("error", () => process.exit(1))'

function lockAddress(folder: string): string {
  if (process.platform === 'win32') return `\\\\.\\pipe\\${folder.replace(/\W/g, '-')}`
  // Use a relative path, because the address of a socket may only have about 100 characters.
  return relative('', join(folder, 'instance.lock'))
}

/**
 * Returns false if another instance of the application is already using this folder. Otherwise, locks the
 * folder, and calls `onSecondInstance` whenever another instance is started. The lock is a socket, so the
 * system releases it even after a crash.
 */
export function acquireInstanceLock(folder: string, onSecondInstance: () => void): boolean {
  mkdirSync(folder, { recursive: true })
  const address = lockAddress(folder)
  const listen = () => {
    const server = createServer((socket) => {
      socket.destroy()
      onSecondInstance()
    })
    // Ignore the error which says that the address is in use: `listening` is false in this case.
    server.on('error', () => {})
    server.listen(address).unref()
    return server.listening
  }
  if (listen()) return true
  if (spawnSync(process.execPath, ['-e', CONNECT_SCRIPT, address]).status === 0) return false
  rmSync(address, { force: true })
  return listen()
}
