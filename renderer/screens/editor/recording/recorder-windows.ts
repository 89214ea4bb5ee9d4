import { WINDOW_NAME } from '@common/windows'
import { createDeferred } from '@/foundation/helpers/promises'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { registerWorkInOtherWindow } from '@/foundation/page/other-window'
import { windowManager } from '@/foundation/platform/platform'
import { baseUrl } from '@/foundation/transport/env'
import { message } from '@/ui'

const floatingWindow = {
  resizable: false,
  decorations: false,
  fileDropEnabled: false,
  maximizable: false,
  transparent: true,
}

const startRecorder = createLatestRequestCheck()

/**
 * Opens the windows of the recorder, which records what the user does on the screen, and hides the main
 * window. Resolves when the recorder was closed.
 */
export async function runRecorder(): Promise<void> {
  const isNewest = startRecorder()
  const closed = createDeferred()
  const shared = { ...floatingWindow, title: t('smartRecording') }
  // An earlier recorder may still be open, for example if the session has expired during a recording. The
  // earlier recorder passes its steps to the new one and closes itself, but leaves its menu window open. So
  // close the menu window here.
  windowManager.closeWindow(WINDOW_NAME.RECORD_MENU)
  const windows = await Promise.allSettled([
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
  if (windows.every(({ status }) => status === 'fulfilled')) {
    await windowManager.hideWindow()
    // If the session expires during the recording, show the main window, because the user has to sign in
    // there.
    const stopListening = onPageEvent('signingInAgain', () => void windowManager.showWindow())
    const stopGuarding = registerWorkInOtherWindow()
    await closed.promise
    stopListening()
    stopGuarding()
  } else {
    void message.error(t('record.windowFailed'))
    windowManager.closeWindow(WINDOW_NAME.RECORD)
  }
  // If the recorder was opened again before this one was closed, the menu window belongs to the newer
  // recorder. So leave it open.
  if (!isNewest()) return
  // Usually the recorder closes its menu window itself. It can't do so if the operating system has closed the
  // recorder, so close the menu window here.
  windowManager.closeWindow(WINDOW_NAME.RECORD_MENU)
  await windowManager.showWindow()
}
