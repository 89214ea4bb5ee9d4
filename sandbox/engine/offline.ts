import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parse } from 'yaml'

function isOfflineInstallation(args: string[]): boolean {
  const conf = args.find((arg) => arg.startsWith('--conf='))?.slice('--conf='.length)
  return conf !== undefined && existsSync(conf) && parse(readFileSync(conf, 'utf8'))?.offline_mode === true
}

/** The client leaves a flag in the work folder and starts its engine anew whenever its user changes over. */
export function isOfflineUse(workFolder: string, args: string[]): boolean {
  return existsSync(join(workFolder, 'offline.flag')) || isOfflineInstallation(args)
}
