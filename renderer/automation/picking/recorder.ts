import { WINDOW_NAME } from '@common/windows'
import { windowManager } from '@/foundation/platform/platform'
import { createWindowMessaging } from '@/foundation/platform/window-messaging'

/**
 * Messages from the main window to the window of the recorder. The messages in the other direction are
 * defined in `common/window-messages.ts`.
 */
interface RecorderMessage {
  main: { type: 'hide' | 'show-again'; data: '' }
  record: never
}

const { sendAs, listenTo } = createWindowMessaging<RecorderMessage>({
  main: WINDOW_NAME.RECORD,
  record: WINDOW_NAME.MAIN,
})

/**
 * Hides the recorder while the recorded steps are inserted into the flow. The window must not be closed
 * before that, because it contains the only copy of the steps.
 */
export const hideRecorder = (): void => sendAs('main', { type: 'hide', data: '' })
export const showRecorderAgain = (): void => sendAs('main', { type: 'show-again', data: '' })

export const listenToMainWindow = (handlers: { [Type in RecorderMessage['main']['type']]: () => void }) =>
  listenTo('main', ({ type }) => handlers[type]())

export function closeRecorder(): void {
  windowManager.closeWindow(WINDOW_NAME.RECORD_MENU)
  windowManager.closeWindow(WINDOW_NAME.RECORD)
}
