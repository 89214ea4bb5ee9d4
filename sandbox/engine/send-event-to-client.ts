import { EMIT_MARKER, type SchedulerEvent } from '../../common/engine-events'

function escapeNonAscii(text: string): string {
  return text.replace(/[^\0-\x7f]/g, (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`)
}

/**
 * Sends an event to the client's main window, by writing it to the standard output. The main window decodes
 * each byte as one character, so the JSON text may only contain ASCII characters.
 */
export function sendEventToClient(event: SchedulerEvent): void {
  const payload = Buffer.from(escapeNonAscii(JSON.stringify(event))).toString('base64')
  process.stdout.write(`${EMIT_MARKER}${payload}\n`)
}
