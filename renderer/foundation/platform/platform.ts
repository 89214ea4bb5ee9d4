import { fallbackClipboardManager } from './browser-clipboard-manager'
import { fallbackUpdaterManager } from './browser-updater-manager'
import { fallbackUtilsManager } from './browser-utils-manager'
import { FallbackWindowManager } from './browser-window-manager'

/**
 * The functions of the shell that pages can use. In an ordinary browser, these are
 * replacements without the shell.
 */
export const updaterManager = window.UpdaterManager ?? fallbackUpdaterManager
export const clipboardManager = window.ClipboardManager ?? fallbackClipboardManager
export const utilsManager = window.UtilsManager ?? fallbackUtilsManager
export const windowManager = window.WindowManager ?? new FallbackWindowManager()

export const isBrowserEnv = utilsManager.getAppEnv() === 'browser'

windowManager.hideDecorations()
