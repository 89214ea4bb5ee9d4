import { app, dialog } from 'electron'
import { t } from './language'
import { log } from './log'

/** Shows why the client can't go on, then ends it; the engine gets no stop command. */
export async function showFailureAndExit(message: string, detail: string): Promise<never> {
  try {
    await dialog.showMessageBox({
      type: 'error',
      title: t('Quorvix 启动失败', 'Quorvix could not start'),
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
