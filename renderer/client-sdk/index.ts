import { clipboardManager } from './clipboard-manager'
import { ShortCutManager } from './short-cut-manager'
import { updaterManager } from './updater-manager'
import { utilsManager } from './utils-manager'
import { WindowManager } from './window-manager'

const retries = 100

/**
 * Defines `window.WindowManager` and the other objects through which a page uses Electron. They need
 * `window.desktopBridge`, so this function waits until the preload script has defined it.
 */
function initClientSdk(): void {
  if (typeof window === 'undefined') throw new TypeError('This code must be run in a browser environment.')
  defineManagers(retries)
}

function defineManagers(retriesLeft: number): void {
  const bridge = window.desktopBridge
  if (bridge) {
    // Define these objects as soon as the current script has finished. The scripts of the page run later, so
    // they can already use the objects.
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
