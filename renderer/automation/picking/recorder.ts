import { WINDOW_NAME } from '@common/windows'
import { windowManager } from '@/foundation/platform/platform'
import { windowPair } from '@/foundation/platform/window-pair'

/** What the main window says to the recorder. The other way is that of all windows. */
interface RecorderMessage {
  main: { type: 'hide' | 'show-again'; data: '' }
  record: never
}

const { sendAs, listenTo } = windowPair<RecorderMessage>({
  main: WINDOW_NAME.RECORD,
  record: WINDOW_NAME.MAIN,
})

/** It has the only copy of its steps until they stand in a flow, so it hides only for an editor that adds them. */
export const hideRecorder = () => sendAs('main', { type: 'hide', data: '' })
export const showRecorderAgain = () => sendAs('main', { type: 'show-again', data: '' })

export const onRecorderMessage = (hear: { [Type in RecorderMessage['main']['type']]: () => void }) =>
  listenTo('main', ({ type }) => hear[type]())

export function closeRecorder(): void {
  windowManager.closeWindow(WINDOW_NAME.RECORD_MENU)
  windowManager.closeWindow(WINDOW_NAME.RECORD)
}
