import { app, BrowserWindow, dialog } from 'electron'
import { t } from '../base/language'
import { log } from '../base/log'

const titles = {
  start: () => t('Quorvix 启动失败', 'Quorvix could not start'),
  work: () => t('Quorvix 已停止工作', 'Quorvix has stopped working'),
}

/** Shows why the client can't continue, then ends the client at once, without stopping the engine. */
export async function showFailureAndExit(
  message: string,
  detail: string,
  during: keyof typeof titles = 'start',
): Promise<never> {
  // A user form of a robot is always on top, and would cover the error dialog.
  for (const window of BrowserWindow.getAllWindows()) window.setAlwaysOnTop(false)
  try {
    await dialog.showMessageBox({
      type: 'error',
      title: titles[during](),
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
