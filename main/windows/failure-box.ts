import { app, BrowserWindow, dialog } from 'electron'
import { t } from '../base/language'
import { log } from '../base/log'

const titles = {
  start: () => t('Quorvix 启动失败', 'Quorvix could not start'),
  work: () => t('Quorvix 已停止工作', 'Quorvix has stopped working'),
}

/** Shows an error that prevents the client from working, then quits at once, without stopping the engine. */
export async function showFailureAndExit(
  message: string,
  detail: string,
  failedPhase: keyof typeof titles = 'start',
): Promise<never> {
  // A window that is always on top, such as a question of a running robot, would cover the error dialog.
  for (const window of BrowserWindow.getAllWindows()) window.setAlwaysOnTop(false)
  try {
    await dialog.showMessageBox({
      type: 'error',
      title: titles[failedPhase](),
      message,
      detail,
      buttons: [t('退出', 'Quit')],
    })
  } catch (error) {
    log.error('showMessageBox error:', error)
  }
  app.exit(1)
  return new Promise(() => {})
}
