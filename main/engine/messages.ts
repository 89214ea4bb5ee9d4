import { EMIT_MARKER, ENGINE_MODULE } from '@common/engine-events'
import { log } from '../base/log'
import { setServicePort } from '../web/local-service'
import { deliver, mainToRender } from '../windows/messages'
import { getMainWindow } from '../windows/window-stack'

/** Receivers decode one character for each byte, so the text of a message must be plain ASCII. */
function toUnicode(text: string): string {
  return Array.from(
    { length: text.length },
    (_, index) => `\\u${text.charCodeAt(index).toString(16).toUpperCase().padStart(4, '0')}`,
  ).join('')
}

/** Tells the boot page how far the engine's start has come. */
export function sendToRender(status: string, percent: number): void {
  const event = `{"type":"sync","msg":{"msg":"${toUnicode(status)}","step":${percent}}}`
  mainToRender('scheduler-event', Buffer.from(event).toString('base64'))
}

function eventOf(payload: string) {
  try {
    return JSON.parse(Buffer.from(payload, 'base64').toString())
  } catch {
    return undefined
  }
}

/** Whether a message is the one by which the engine tells its port. */
export const isReadyMessage = (payload: string) => eventOf(payload)?.type === 'sync_cancel'

let lastReadyMessage: string | undefined

export function repeatReadyMessage(): void {
  if (lastReadyMessage) deliver('scheduler-event', lastReadyMessage)
}

/** Robots ask, and no page can show it: the main window is closed, or somebody has to sign in there first. */
const unheardQuestions: string[] = []
let reopenMainWindow: () => unknown = () => {}

export function onUnheardQuestion(reopen: () => unknown): void {
  reopenMainWindow = reopen
}

const canAskUser = () => /^[^?#]*\/index\.html/.test(getMainWindow()?.webContents.getURL() ?? '')

/** For each page of the main window, once it listens. */
export function repeatUnheardQuestions(): void {
  if (unheardQuestions.length === 0 || !canAskUser()) return
  for (const payload of unheardQuestions.splice(0)) deliver('scheduler-event', payload)
}

/** Hands a line of the engine's output to the main window, if it is a message; answers its payload then. */
export function msgFilter(line: string): string | undefined {
  const marker = line.indexOf(EMIT_MARKER)
  if (marker < 0) return undefined
  const payload = line
    .slice(marker + EMIT_MARKER.length)
    .trim()
    .replaceAll('"', '')
  const event = eventOf(payload)
  if (isReadyMessage(payload)) {
    lastReadyMessage = payload
    setServicePort(Number(event.msg?.route_port))
  }
  if (event?.msg?.params?.run_socket && !canAskUser()) {
    unheardQuestions.push(payload)
    if (!getMainWindow()) reopenMainWindow()
  } else if (getMainWindow()) {
    // The address of a form may hold a password.
    log.info(`${ENGINE_MODULE} message: ${event?.type === 'sub_window' ? 'sub_window' : payload}`)
    deliver('scheduler-event', payload)
  }
  return payload
}
