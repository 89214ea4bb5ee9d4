import { EMIT_MARKER, type SchedulerEvent } from '../../common/engine-events'

function escapeNonAscii(text: string): string {
  return text.replace(/[^\0-\x7f]/g, (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`)
}

/** Tells the main window. Its pages decode one character per byte, so the JSON inside must be ASCII. */
export function emit(event: SchedulerEvent): void {
  const payload = Buffer.from(escapeNonAscii(JSON.stringify(event))).toString('base64')
  process.stdout.write(`${EMIT_MARKER}${payload}\n`)
}
