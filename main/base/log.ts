import log from 'electron-log/node'

log.transports.console.level = false
// Nothing goes to a file before the start-up has named it.
log.transports.file.level = false

export function writeLogTo(path: string): void {
  log.transports.file.resolvePathFn = () => path
  log.transports.file.level = 'info'
}

export { log }
