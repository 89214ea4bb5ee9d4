import { fallbackClipboardManager } from './browser-clipboard-manager'
import { fallbackUpdaterManager } from './browser-updater-manager'
import { fallbackUtilsManager } from './browser-utils-manager'
import { FallbackWindowManager } from './browser-window-manager'

/** The shell's services, or what stands in for them where the page runs in an ordinary browser. */
export const updaterManager = window.UpdaterManager ?? fallbackUpdaterManager
export const clipboardManager = window.ClipboardManager ?? fallbackClipboardManager
export const utilsManager = window.UtilsManager ?? fallbackUtilsManager
export const windowManager = window.WindowManager ?? new FallbackWindowManager()

export const isBrowserEnv = utilsManager.getAppEnv() === 'browser'

windowManager.hideDecorations()
