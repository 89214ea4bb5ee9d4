import { WINDOW_NAME } from '@common/windows'
import { createDeferred } from '@/foundation/helpers/promises'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { guardWorkInOtherWindow } from '@/foundation/page/other-window'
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

/** Opens the windows of the recorder and hides the main window. Resolves when the recorder was closed. */
export async function runRecorder(): Promise<void> {
  const isNewest = startRecorder()
  const closed = createDeferred()
  const shared = { ...floatingWindow, title: t('smartRecording') }
  // An older recorder may still be open, for example after the session has expired. It gives its steps to the
  // new recorder and closes, but its menu window would stay open.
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
    // If the session expires, show the main window again, because the user signs in there.
    const stopListening = onPageEvent('signingInAgain', () => void windowManager.showWindow())
    const stopGuarding = guardWorkInOtherWindow()
    await closed.promise
    stopListening()
    stopGuarding()
  } else {
    void message.error(t('record.windowFailed'))
    windowManager.closeWindow(WINDOW_NAME.RECORD)
  }
  // If a newer recorder was opened in the meantime, the menu window belongs to that recorder, so leave it
  // open.
  if (!isNewest()) return
  // Close the menu window in any case. The recorder cannot do this if the operating system has closed it.
  windowManager.closeWindow(WINDOW_NAME.RECORD_MENU)
  await windowManager.showWindow()
}
