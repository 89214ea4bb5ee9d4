import { accessSync, constants, mkdirSync } from 'node:fs'
import { app, dialog } from 'electron'
import { appWorkPath } from './paths'

/** Ends the process when nothing could be stored: settings and robots would be lost without a word. */
export function prepareWorkFolder(): void {
  try {
    mkdirSync(appWorkPath, { recursive: true })
    accessSync(appWorkPath, constants.W_OK)
  } catch (error) {
    dialog.showErrorBox(
      'Quorvix 启动失败',
      `无法写入工作目录 ${appWorkPath}，请检查该目录的权限和磁盘空间后重试。\n${error}`,
    )
    process.exit(1)
  }
  // A development run keeps the browser's data with its own, apart from an installed client's.
  if (!app.isPackaged) app.setPath('userData', appWorkPath)
}
