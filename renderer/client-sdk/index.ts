import { clipboardManager } from './clipboard-manager'
import { ShortCutManager } from './short-cut-manager'
import { updaterManager } from './updater-manager'
import { utilsManager } from './utils-manager'
import { WindowManager } from './window-manager'

const retries = 100

/** Puts the managers on the page's window, as soon as the bridge to the shell is there. */
function initClientSdk(): void {
  if (typeof window === 'undefined') throw new TypeError('This code must be run in a browser environment.')
  attempt(retries)
}

function attempt(retriesLeft: number): void {
  const bridge = window.desktopBridge
  if (bridge) {
    // After this script and before the page's own modules.
    queueMicrotask(() => {
      window.WindowManager = new WindowManager(bridge)
      window.ShortCutManager = new ShortCutManager(bridge)
      window.ClipboardManager = clipboardManager(bridge)
      window.UtilsManager = utilsManager(bridge)
      window.UpdaterManager = updaterManager(bridge)
    })
    console.log('%cThe client SDK is initialised', 'color: white; background-color: green;')
  } else if (retriesLeft > 0) {
    setTimeout(() => attempt(retriesLeft - 1))
  } else {
    console.warn('The client SDK could not be initialised: the bridge object was not found')
  }
}

initClientSdk()
