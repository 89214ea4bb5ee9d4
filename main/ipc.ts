import { BrowserWindow, ipcMain, screen, type IpcMainEvent, type IpcMainInvokeEvent } from 'electron'
import type { InvokeChannel, InvokeChannels, SendChannel, SendChannels } from '@common/channels'
import type { ShellConfig } from './base/config'
import { setLanguage } from './base/language'
import { onMainWindowLoad } from './engine/start'
import { isOfflineFlagSet, switchOfflineMode } from './lifecycle/offline'
import { quitAndInstallUpdates } from './lifecycle/quit'
import { chooseFiles, joinPath, openPath, readContent, saveFile } from './machine/files'
import { protectSecret, unprotectSecret } from './machine/secrets'
import { openInBrowser } from './web/open-in-browser'
import { isOwnPage } from './web/own-pages'
import { loadExtensions } from './web/plugins'
import { flashUnlessFocused } from './windows/flash'
import { deliver } from './windows/messages'
import { moveToDevicePoint, resize } from './windows/moves'
import { onConsent, onRequestHeard, release } from './windows/page-consent'
import { createSubWindow } from './windows/sub-windows'
import {
  readClipboard,
  registerShortcut,
  unregisterAllShortcuts,
  unregisterShortcut,
  writeClipboard,
} from './machine/system'
import { checkForUpdates } from './lifecycle/updates'
import { changeTray, showTrayMenu } from './windows/tray'
import { relayMessage } from './windows/w2w'
import { getMainWindow, getWindowsFromLabel } from './windows/window-stack'

/** The window whose page sent a message; other senders than the client's own pages are refused. */
function senderWindow({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): BrowserWindow | null {
  if (!isOwnPage(senderFrame?.url)) throw new Error('Only pages of the client are answered.')
  return BrowserWindow.fromWebContents(sender)
}

type Asked<C extends InvokeChannel> = Parameters<InvokeChannels[C]>
type Answer<C extends InvokeChannel> = ReturnType<InvokeChannels[C]>

function answer<C extends InvokeChannel>(
  channel: C,
  handler: (window: BrowserWindow | null, ...args: Asked<C>) => Answer<C> | Promise<Answer<C>>,
): void {
  ipcMain.handle(channel, (event, ...args: Asked<C>) => handler(senderWindow(event), ...args))
}

function listen<C extends SendChannel>(
  channel: C,
  handler: (window: BrowserWindow | null, ...args: Parameters<SendChannels[C]>) => void,
): void {
  ipcMain.on(channel, (event, ...args: Parameters<SendChannels[C]>) => handler(senderWindow(event), ...args))
}

type WindowAction =
  | 'window-maximize'
  | 'window-minimize'
  | 'window-unmaximize'
  | 'window-focus'
  | 'window-restore'
  | 'window-set-resizable'

/** Answers whether there was a window to act on. */
function act<C extends WindowAction>(
  channel: C,
  action: (window: BrowserWindow, ...args: Asked<C>) => void,
): void {
  ipcMain.handle(channel, (event, ...args: Asked<C>) => {
    const window = senderWindow(event)
    if (window) action(window, ...args)
    return window !== null
  })
}

/** Everything that the pages can ask of the shell. */
export function listenRender(config: ShellConfig): void {
  listen('window-show', (window, focus = true) => {
    if (!focus) return window?.showInactive()
    window?.show()
    if (window) void flashUnlessFocused(window)
  })
  listen('window-hide', (window) => window?.hide())
  listen('window-center', (window) => window?.center())
  listen('window-set-title', (window, title) => window?.setTitle(title))
  listen('window-set-size', (window, width, height, corner) => {
    if (window) resize(window, Math.round(width), Math.round(height), corner)
  })
  listen('window-set-position', (window, x, y) => window?.setPosition(Math.floor(x), Math.floor(y)))
  listen('window-set-device-position', (window, x, y) => {
    if (window) moveToDevicePoint(window, x, y)
  })
  listen('window-set-menubar', (window, visible) => {
    window?.setAutoHideMenuBar(!visible)
    window?.setMenuBarVisibility(visible)
  })
  listen('window-set-always-on-top', (window, onTop) => window?.setAlwaysOnTop(onTop, 'pop-up-menu'))
  listen('window-close', (window, { label, confirm = false }) => {
    const own = window ? [window] : []
    const targets = label ? getWindowsFromLabel(label) : own
    if (confirm) return targets.forEach((target) => deliver('window-close-confirm', true, target))
    targets.forEach(release)
    for (const target of targets) target.close()
  })
  listen('window-destroy', (window) => window?.destroy())
  act('window-maximize', (window) => window.maximize())
  act('window-minimize', (window) => window.minimize())
  act('window-unmaximize', (window) => window.unmaximize())
  act('window-focus', (window) => window.focus())
  act('window-restore', (window) => {
    window.restore()
    window.focus()
  })
  answer('window-is-maximized', (window) => window?.isMaximized() ?? false)
  answer('window-is-minimized', (window) => window?.isMinimized() ?? false)
  answer('window-is-focused', (window) => window?.isFocused() ?? false)
  act('window-set-resizable', (window, resizable) => window.setResizable(resizable))
  answer('get-workarea', () => screen.getPrimaryDisplay().workArea)

  answer('ipcCreateWindow', (_window, options) => createSubWindow(options).id)
  answer('w2w', (window, message) => {
    relayMessage(window, message)
    return true
  })
  listen('window-send-to', (_window, id, channel, ...args) => {
    // Only `w2w` itself may speak on this channel, since it knows the sender.
    if (channel !== 'w2w') BrowserWindow.fromId(id)?.webContents.send(channel, ...args)
  })

  listen('open-in-browser', (_window, url) => void openInBrowser(url))
  answer('open-path', (_window, path) => openPath(path))
  answer('clipboard-write-text', (_window, text) => writeClipboard(text))
  answer('clipboard-read-text', () => readClipboard())
  answer('read-file', (_window, path, encoding) => readContent(path, encoding))
  answer('save-file', (window, fileName, data) => saveFile(window, fileName, data))
  answer('path-join', (_window, ...parts) => joinPath(...parts))
  answer('open-dialog', (window, request) => chooseFiles(window, request))
  answer('global-shortcut-register', (_window, accelerator) => registerShortcut(accelerator))
  answer('global-shortcut-unregister', (_window, accelerator) => unregisterShortcut(accelerator))
  answer('global-shortcut-unregister-all', () => unregisterAllShortcuts())
  answer('protect-secret', (_window, secret) => protectSecret(secret))
  answer('unprotect-secret', (_window, stored) => unprotectSecret(stored))

  answer('get-app-config', async () => ({
    ...config,
    offline_mode: config.offline_mode === true || (await isOfflineFlagSet()),
  }))
  answer('get-plugin-list', () => loadExtensions())
  answer('check-for-updates', () => checkForUpdates())
  listen('quit-and-install-updates', () => quitAndInstallUpdates())
  listen('request-heard', (_window, request, isHandled) => onRequestHeard(request, isHandled))
  listen('leave-consent', (_window, isGiven) => onConsent(isGiven))

  answer('main_window_onload', () => {
    // It tells whether somebody has to sign in.
    showTrayMenu()
    return onMainWindowLoad()
  })
  answer('tray_change', (_window, { mode, status }) => {
    if (getMainWindow()) changeTray(mode, status)
  })
  answer('set-language', (_window, language) => {
    if (setLanguage(language)) showTrayMenu()
  })
  answer('enter-offline', () => switchOfflineMode(true))
  answer('exit-offline', () => switchOfflineMode(false))
  answer('offline-status', () => isOfflineFlagSet())
}
