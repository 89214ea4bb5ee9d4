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
 * Returns false if another instance of the application is already using this folder. The lock is a socket on
 * which the first instance listens. The system removes the lock when this process ends, even after a crash. A
 * second instance connects to the socket, and `onSecondInstance` is then called in the first instance.
 */
export function acquireInstanceLock(folder: string, onSecondInstance: () => void): boolean {
  mkdirSync(folder, { recursive: true })
  const address = lockAddress(folder)
  const listen = () => {
    const server = createServer((socket) => {
      socket.destroy()
      onSecondInstance()
    })
    // Ignore the error for an address that is in use: `listening` is false in this case.
    server.on('error', () => {})
    server.listen(address).unref()
    return server.listening
  }
  if (listen()) return true
  if (spawnSync(process.execPath, ['-e', CONNECT_SCRIPT, address]).status === 0) return false
  rmSync(address, { force: true })
  return listen()
}
