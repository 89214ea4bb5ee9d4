import Module, { createRequire } from 'node:module'
import { dirname, join, resolve } from 'node:path'
import { app } from './app'
import { autoUpdater } from './auto-updater'
import { BrowserWindow } from './browser-window'
import { clipboard } from './clipboard'
import { dialog } from './dialog'
import { globalShortcut } from './global-shortcut'
import { ipcMain } from './ipc-main'
import { Menu } from './menu'
import { net } from './net'
import { protocol } from './protocol'
import { safeStorage } from './safe-storage'
import { screen } from './screen'
import { session } from './session'
import { shell } from './shell'
import { appFolder } from './switches'
import { Tray } from './tray'

const electron = {
  app,
  autoUpdater,
  BrowserWindow,
  clipboard,
  dialog,
  globalShortcut,
  ipcMain,
  Menu,
  net,
  protocol,
  safeStorage,
  screen,
  session,
  shell,
  Tray,
}

const manifest = join(resolve(appFolder), 'package.json')
const requireFromApp = createRequire(manifest)
const { main } = requireFromApp(manifest)

// When the application imports the package `electron`, it must get the object `electron` above instead. So
// this object is stored below in Node's module cache, under the path of the real package.
const electronPath = requireFromApp.resolve('electron')
// Libraries for Electron, such as the update library, look for their files in this folder.
Object.assign(process, { resourcesPath: dirname(resolve(appFolder)) })

const standIn = new Module(electronPath)
standIn.exports = electron
standIn.loaded = true
requireFromApp.cache[electronPath] = standIn

requireFromApp(join(resolve(appFolder), main))

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => app.quit())
