import { EMIT_MARKER, ENGINE_MODULE } from '@common/engine-events'
import { log } from '../base/log'
import { setServicePort } from '../web/local-service'
import { deliver, mainToRender } from '../windows/messages'
import { getMainWindow } from '../windows/window-stack'

/**
 * Escapes every character as `\uXXXX`, because pages decode a message byte by byte
 * and would garble Chinese text.
 */
function toUnicode(text: string): string {
  return Array.from(
    { length: text.length },
    (_, index) => `\\u${text.charCodeAt(index).toString(16).toUpperCase().padStart(4, '0')}`,
  ).join('')
}

/** Shows the progress of the engine's start on the boot page. */
export function sendToRender(status: string, percent: number): void {
  const event = `{"type":"sync","msg":{"msg":"${toUnicode(status)}","step":${percent}}}`
  mainToRender('scheduler-event', Buffer.from(event).toString('base64'))
}

function parseEvent(payload: string) {
  try {
    return JSON.parse(Buffer.from(payload, 'base64').toString())
  } catch {
    return undefined
  }
}

/** Whether this message reports the engine's port, which means that the engine is ready. */
export const isEngineReadyMessage = (payload: string) => parseEvent(payload)?.type === 'sync_cancel'

let lastReadyMessage: string | undefined

export function resendEngineReadyMessage(): void {
  if (lastReadyMessage) deliver('scheduler-event', lastReadyMessage)
}

/**
 * Messages of robots that want to ask the user something, while no page can show the question: the main
 * window is closed, or shows the sign-in.
 */
const pendingQuestions: string[] = []
let reopenMainWindow: () => unknown = () => {}

/** Sets the function that opens the main window when a robot has a question and the window is closed. */
export function setMainWindowOpener(openMainWindow: () => unknown): void {
  reopenMainWindow = openMainWindow
}

const canAskUser = () => /^[^?#]*\/index\.html/.test(getMainWindow()?.webContents.getURL() ?? '')

/**
 * Sends the waiting questions of robots to the main window if its page can show them now. Called
 * whenever a page has loaded there.
 */
export function sendPendingQuestions(): void {
  if (pendingQuestions.length === 0 || !canAskUser()) return
  for (const payload of pendingQuestions.splice(0)) deliver('scheduler-event', payload)
}

/**
 * Handles a line of the engine's output. If the line is a message, sends it to the main window and returns
 * its payload. Otherwise returns undefined.
 */
export function msgFilter(line: string): string | undefined {
  const marker = line.indexOf(EMIT_MARKER)
  if (marker < 0) return undefined
  const payload = line
    .slice(marker + EMIT_MARKER.length)
    .trim()
    .replaceAll('"', '')
  const event = parseEvent(payload)
  if (isEngineReadyMessage(payload)) {
    lastReadyMessage = payload
    setServicePort(Number(event.msg?.route_port))
  }
  if (event?.msg?.params?.run_socket && !canAskUser()) {
    pendingQuestions.push(payload)
    if (!getMainWindow()) reopenMainWindow()
  } else if (getMainWindow()) {
    // Don't log the whole `sub_window` message: it contains the address of a
    // form, which may include a password.
    log.info(`${ENGINE_MODULE} message: ${event?.type === 'sub_window' ? 'sub_window' : payload}`)
    deliver('scheduler-event', payload)
  }
  return payload
}
