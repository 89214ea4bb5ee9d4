import { release } from 'node:os'
import { app, BrowserWindow, type BrowserWindowConstructorOptions } from 'electron'
import type { AppRuntimeInfo } from '@common/app'
import { log } from '../base/log'
import { APP_ICON_PATH, appWorkPath, bridgePath, resourcePath } from '../base/paths'
import { openInBrowser } from '../web/open-in-browser'
import { isClientPage } from '../web/own-pages'
import { deliver } from './messages'
import { registerWindow } from './window-stack'

/**
 * Creates a frameless window. Its page can call Electron's main process, so the window can't load pages that
 * don't belong to the client.
 */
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
      // By default, the browser slows down a page while its window is minimised or hidden. But pages have to
      // react to a running robot at any time.
      backgroundThrottling: false,
      // The spell checker would download dictionaries, even in offline mode.
      spellcheck: false,
    },
  })
  window.webContents.on('will-navigate', (event) => {
    if (!isClientPage(event.url)) event.preventDefault()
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

/**
 * Removes the query and the fragment from an address. They may contain text that the user has typed into a
 * form, so they must not be written to the log.
 */
export function removeQueryAndFragment(url: string): string {
  return url.replace(/[?#].*/s, '')
}

/**
 * Loads the first page of a window, and sends facts about the client to this page, such as the client's
 * version. Returns whether the page could be loaded.
 */
export async function loadPage(window: BrowserWindow, url: string): Promise<boolean> {
  try {
    await window.loadURL(url)
  } catch (error) {
    // Log only the error's code, because its message contains the whole address.
    const code = error instanceof Error && 'code' in error ? error.code : 'ERR_FAILED'
    // `ERR_ABORTED` is no failure: it means that the page has opened another page while it was loading.
    if (code !== 'ERR_ABORTED') {
      log.error('Failed to load URL', removeQueryAndFragment(url), code)
      return false
    }
  }
  deliver('runtime-info', JSON.stringify(runtimeInfo()), window)
  return true
}
