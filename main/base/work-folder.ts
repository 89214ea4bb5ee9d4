import { accessSync, constants, mkdirSync } from 'node:fs'
import { app, dialog } from 'electron'
import { appWorkPath } from './paths'

/**
 * Creates the work folder, where the client stores all its data. If the client can't write to this folder,
 * shows an error and quits, because all settings and robots would be lost.
 */
export function createWorkFolder(): void {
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
  // In development, store Chromium's data in the work folder too, so that it doesn't mix with
  // the data of an installed client.
  if (!app.isPackaged) app.setPath('userData', appWorkPath)
}
