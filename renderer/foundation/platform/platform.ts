import { fallbackClipboardManager } from './browser-clipboard-manager'
import { fallbackUpdaterManager } from './browser-updater-manager'
import { fallbackUtilsManager } from './browser-utils-manager'
import { FallbackWindowManager } from './browser-window-manager'

/**
 * Functions of Electron's main process that pages can call, for instance to open a window or a file. In an
 * ordinary browser, they are replaced by simpler functions.
 */
export const updaterManager = window.UpdaterManager ?? fallbackUpdaterManager
export const clipboardManager = window.ClipboardManager ?? fallbackClipboardManager
export const utilsManager = window.UtilsManager ?? fallbackUtilsManager
export const windowManager = window.WindowManager ?? new FallbackWindowManager()

export const isBrowserEnv = utilsManager.getAppEnv() === 'browser'

windowManager.hideDecorations()
