import { release } from 'node:os'
import { app, BrowserWindow, type BrowserWindowConstructorOptions } from 'electron'
import type { AppRuntimeInfo } from '@common/app'
import { log } from '../base/log'
import { APP_ICON_PATH, appWorkPath, bridgePath, resourcePath } from '../base/paths'
import { openInBrowser } from '../web/open-in-browser'
import { isOwnPage } from '../web/own-pages'
import { deliver } from './messages'
import { registerWindow } from './window-stack'

/** Every window is frameless, runs the bridge script, and stays on the client's own pages. */
export function createWindow(settings: BrowserWindowConstructorOptions, label?: string): BrowserWindow {
  const window = new BrowserWindow({
    ...settings,
    frame: false,
    icon: APP_ICON_PATH,
    webPreferences: {
      preload: bridgePath,
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      // Pages follow a run while their window is minimised or hidden.
      backgroundThrottling: false,
      // Its dictionaries would be fetched from outside, in offline use too.
      spellcheck: false,
    },
  })
  window.webContents.on('will-navigate', (event) => {
    if (!isOwnPage(event.url)) event.preventDefault()
  })
  window.webContents.setWindowOpenHandler(({ url }) => {
    void openInBrowser(url)
    return { action: 'deny' }
  })
  window.webContents.on('render-process-gone', (_event, { reason }) =>
    log.error(`The page of window ${label ?? window.id} is gone: ${reason}`),
  )
  if (label) registerWindow(label, window)
  return window
}

function runtimeInfo(): AppRuntimeInfo {
  return {
    shellVersion: process.versions.electron ?? '',
    appPath: process.execPath,
    userDataPath: app.getPath('userData'),
    appVersion: app.getVersion(),
    release: release(),
    arch: process.arch,
    platform: process.platform,
    bridgePath,
    resourcePath,
    workPath: appWorkPath,
  }
}

/** An address can carry what a user typed into a form: only this much of it may go into the log. */
export function withoutQuery(url: string): string {
  return url.replace(/[?#].*/s, '')
}

/** Loads a window's first page and tells it what application it runs in; answers whether it could be loaded. */
export async function loadPage(window: BrowserWindow, url: string): Promise<boolean> {
  try {
    await window.loadURL(url)
  } catch (error) {
    // The error's text holds the whole address.
    const code = error instanceof Error && 'code' in error ? error.code : 'ERR_FAILED'
    // A page that goes on to another one while it loads has not failed.
    if (code !== 'ERR_ABORTED') {
      log.error('Failed to load URL', withoutQuery(url), code)
      return false
    }
  }
  deliver('runtime-info', JSON.stringify(runtimeInfo()), window)
  return true
}
