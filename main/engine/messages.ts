import { EMIT_MARKER, ENGINE_MODULE } from '@common/engine-events'
import { log } from '../base/log'
import { setLocalServerPort } from '../web/local-server'
import { deliver, mainToRender } from '../windows/messages'
import { getMainWindow } from '../windows/window-stack'

/**
 * Escapes every character as `\uXXXX`. Pages decode messages byte by byte, and would garble Chinese text
 * without this.
 */
function toUnicode(text: string): string {
  return Array.from(
    { length: text.length },
    (_, index) => `\\u${text.charCodeAt(index).toString(16).toUpperCase().padStart(4, '0')}`,
  ).join('')
}

/** While the engine is starting, shows the progress in the main window. */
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

/**
 * Whether this is the message that the engine sends when it is ready. The message also contains the engine's
 * port.
 */
export const isEngineReadyMessage = (payload: string) => parseEvent(payload)?.type === 'sync_cancel'

let lastReadyMessage: string | undefined

export function resendEngineReadyMessage(): void {
  if (lastReadyMessage) deliver('scheduler-event', lastReadyMessage)
}

/**
 * Questions of running robots to the user that can't be shown yet, because the main window is closed or
 * displays the sign-in page.
 */
const pendingQuestions: string[] = []
let reopenMainWindow: () => unknown = () => {}

/**
 * Sets the function that opens the main window again if a robot asks the user something while this window is
 * closed.
 */
export function setMainWindowOpener(openMainWindow: () => unknown): void {
  reopenMainWindow = openMainWindow
}

const canAskUser = () => /^[^?#]*\/index\.html/.test(getMainWindow()?.webContents.getURL() ?? '')

/**
 * Sends the pending questions of running robots to the main window, if its page can show them now. Called
 * whenever the main window has loaded a page.
 */
export function sendPendingRobotQuestions(): void {
  if (pendingQuestions.length === 0 || !canAskUser()) return
  for (const payload of pendingQuestions.splice(0)) deliver('scheduler-event', payload)
}

/**
 * Checks whether a line of the engine's output is a message to the client. If so, forwards the message to the
 * main window and returns its content. Otherwise returns undefined.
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
    setLocalServerPort(Number(event.msg?.route_port))
  }
  if (event?.msg?.params?.run_socket && !canAskUser()) {
    pendingQuestions.push(payload)
    if (!getMainWindow()) reopenMainWindow()
  } else if (getMainWindow()) {
    // Don't write the content of a `sub_window` message to the log: it contains the address of a window,
    // which may include a password.
    log.info(`${ENGINE_MODULE} message: ${event?.type === 'sub_window' ? 'sub_window' : payload}`)
    deliver('scheduler-event', payload)
  }
  return payload
}
