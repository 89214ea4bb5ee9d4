import { WINDOW_NAME } from '@common/windows'
import { createDeferred } from '@/foundation/helpers/promises'
import { createQuestions } from '@/foundation/helpers/questions'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { guardStandIn } from '@/foundation/page/stand-in'
import { windowManager } from '@/foundation/platform/platform'
import { baseUrl } from '@/foundation/transport/env'
import { message } from '@/ui'

const floating = {
  resizable: false,
  decorations: false,
  fileDropEnabled: false,
  maximizable: false,
  transparent: true,
}

const beginRecording = createQuestions()

/** Shows the recorder in place of this window, and answers when it has gone. */
export async function openRecorderWindows(): Promise<void> {
  const isNewest = beginRecording()
  const closed = createDeferred()
  const shared = { ...floating, title: t('smartRecording') }
  // A recorder that has outlived its editor hands its steps to this one. Its menu would stay behind.
  windowManager.closeWindow(WINDOW_NAME.RECORD_MENU)
  const made = await Promise.allSettled([
    windowManager.createWindow(
      {
        ...shared,
        url: `${baseUrl}/record.html`,
        label: WINDOW_NAME.RECORD,
        alwaysOnTop: false,
        position: 'right_center',
        offset: 40,
        width: 392,
        height: 572,
      },
      () => closed.resolve(),
    ),
    windowManager.createWindow({
      ...shared,
      url: `${baseUrl}/recordmenu.html`,
      label: WINDOW_NAME.RECORD_MENU,
      alwaysOnTop: true,
      position: 'center',
      width: 20,
      height: 20,
      show: false,
      skipTaskbar: true,
    }),
  ])
  if (made.every(({ status }) => status === 'fulfilled')) {
    await windowManager.hideWindow()
    // The sign-in shows in this window.
    const stopListening = onPageEvent('signingInAgain', () => void windowManager.showWindow())
    const stopGuarding = guardStandIn()
    await closed.promise
    stopListening()
    stopGuarding()
  } else {
    void message.error(t('record.windowFailed'))
    windowManager.closeWindow(WINDOW_NAME.RECORD)
  }
  // The menu belongs to the recorder that took this one's place.
  if (!isNewest()) return
  // A recorder that the system has closed says nothing, and would leave its menu behind.
  windowManager.closeWindow(WINDOW_NAME.RECORD_MENU)
  await windowManager.showWindow()
}
