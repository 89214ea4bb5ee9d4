import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parse } from 'yaml'

function isOfflineInstallation(args: string[]): boolean {
  const file = args.find((arg) => arg.startsWith('--conf='))?.slice('--conf='.length)
  return file !== undefined && existsSync(file) && parse(readFileSync(file, 'utf8'))?.offline_mode === true
}

/**
 * Whether the engine has to work in offline mode, that is, without an account. To change the mode, the client
 * creates or deletes the file `offline.flag`, and restarts the engine.
 */
export function isOfflineMode(workFolder: string, args: string[]): boolean {
  return existsSync(join(workFolder, 'offline.flag')) || isOfflineInstallation(args)
}
