import { dirname, join } from 'node:path'
import { app } from 'electron'

/** Folder with the client's code. In an installed client, this folder is inside the resources folder. */
const appPath = app.getAppPath()

/** The resources folder: it contains `conf.yaml`, the 7-Zip tool and the archives with the engine. */
export const resourcePath = app.isPackaged ? dirname(appPath) : join(appPath, '../../../resources')

/** The work folder: the client and the engine store all their data here. */
export const appWorkPath = app.isPackaged ? app.getPath('userData') : join(appPath, 'data')

export const installDir = app.isPackaged ? join(appPath, '../..') : appPath

export const confPath = join(resourcePath, 'conf.yaml')
export const logPath = join(appWorkPath, 'logs/main.log')
export const extensionPath = [join(appPath, 'extensions'), join(appWorkPath, 'extensions')]

export const pythonCore = join(appWorkPath, 'python_core')
export const pythonExe = join(pythonCore, 'python.exe')

export const rendererPath = join(appPath, 'renderer')
export const bridgePath = join(appPath, 'bridge/bridge.cjs')
/** On Windows, use the `.ico` file: it contains the icon in all sizes that the tray and the windows need. */
export const APP_ICON_PATH = join(
  appPath,
  process.platform === 'win32' ? 'main/assets/icon.ico' : 'main/assets/icon.png',
)

export const windowBaseUrl = app.isPackaged ? 'rpa://localhost/' : 'http://localhost:1420/'
