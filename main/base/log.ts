import log from 'electron-log/node'

log.transports.console.level = false
// Don't write a log file until `writeLogTo` has set its path.
log.transports.file.level = false

export function writeLogTo(path: string): void {
  log.transports.file.resolvePathFn = () => path
  log.transports.file.level = 'info'
}

export { log }
