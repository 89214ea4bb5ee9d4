import { clipboardManager } from './clipboard-manager'
import { ShortCutManager } from './short-cut-manager'
import { updaterManager } from './updater-manager'
import { utilsManager } from './utils-manager'
import { WindowManager } from './window-manager'

const retries = 100

/**
 * Defines the SDK's objects on the page's `window` as soon as the bridge script has
 * defined `window.desktopBridge`.
 */
function initClientSdk(): void {
  if (typeof window === 'undefined') throw new TypeError('This code must be run in a browser environment.')
  defineManagers(retries)
}

function defineManagers(retriesLeft: number): void {
  const bridge = window.desktopBridge
  if (bridge) {
    // Run this after the current script has finished, but before the page's own modules.
    queueMicrotask(() => {
      window.WindowManager = new WindowManager(bridge)
      window.ShortCutManager = new ShortCutManager(bridge)
      window.ClipboardManager = clipboardManager(bridge)
      window.UtilsManager = utilsManager(bridge)
      window.UpdaterManager = updaterManager(bridge)
    })
    console.log('%cThe client SDK is initialised', 'color: white; background-color: green;')
  } else if (retriesLeft > 0) {
    setTimeout(() => defineManagers(retriesLeft - 1))
  } else {
    console.warn('The client SDK could not be initialised: the bridge object was not found')
  }
}

initClientSdk()
