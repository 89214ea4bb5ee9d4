import { app, dialog } from 'electron'
import { log } from './log'

/** Shows why the client can't go on, then ends it; the engine gets no stop command. */
export async function showFailureAndExit(message: string, detail: string): Promise<never> {
  try {
    await dialog.showMessageBox({
      type: 'error',
      title: 'Quorvix 启动失败',
      message,
      detail,
      buttons: ['退出'],
    })
  } catch (error) {
    log.error('showMessageBox error:', error)
  }
  app.exit(1)
  return new Promise(() => {})
}
