import { BrowserWindow, ipcMain, screen, type IpcMainEvent, type IpcMainInvokeEvent } from 'electron'
import type { InvokeChannel, InvokeChannels, SendChannel, SendChannels } from '@common/channels'
import type { ShellConfig } from './base/config'
import { setLanguage } from './base/language'
import { startEngineOnFirstPageLoad } from './engine/start'
import { isOfflineFlagSet, switchOfflineMode } from './lifecycle/offline'
import { quitAndInstallUpdates } from './lifecycle/quit'
import {
  letUserChooseFiles,
  joinPath,
  openInDefaultProgram,
  readFileContent,
  saveFile,
} from './machine/files'
import { encryptSecret, decryptSecret } from './machine/secrets'
import { openInBrowser } from './web/open-in-browser'
import { isClientPage } from './web/own-pages'
import { loadExtensions } from './web/plugins'
import { flashUnlessFocused } from './windows/flash'
import { deliver } from './windows/messages'
import { moveWindowToPhysicalPoint, resizeWindow } from './windows/moves'
import { receiveConsentToClose, acknowledgePageRequest, release } from './windows/page-consent'
import { createSubWindow } from './windows/sub-windows'
import {
  readClipboard,
  reserveShortcut,
  releaseAllShortcuts,
  releaseShortcut,
  writeClipboard,
} from './machine/system'
import { checkForUpdates } from './lifecycle/updates'
import { changeTray, updateTrayMenu } from './windows/tray'
import { relayWindowMessage } from './windows/relay-window-message'
import { getMainWindow, getWindowsFromLabel } from './windows/window-stack'

/**
 * Returns the window whose page has sent a message. Throws an error if the page doesn't belong to the client.
 */
function senderWindow({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): BrowserWindow | null {
  if (!isClientPage(senderFrame?.url)) throw new Error('Only pages of the client are answered.')
  return BrowserWindow.fromWebContents(sender)
}

type Arguments<C extends InvokeChannel> = Parameters<InvokeChannels[C]>
type Result<C extends InvokeChannel> = ReturnType<InvokeChannels[C]>

function handle<C extends InvokeChannel>(
  channel: C,
  handler: (window: BrowserWindow | null, ...args: Arguments<C>) => Result<C> | Promise<Result<C>>,
): void {
  ipcMain.handle(channel, (event, ...args: Arguments<C>) => handler(senderWindow(event), ...args))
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

/**
 * Registers a handler for a message with which a page changes its own window, for example the size of the
 * window. The page receives the result true, or false if the window no longer exists.
 */
function handleWindowAction<C extends WindowAction>(
  channel: C,
  action: (window: BrowserWindow, ...args: Arguments<C>) => void,
): void {
  ipcMain.handle(channel, (event, ...args: Arguments<C>) => {
    const window = senderWindow(event)
    if (window) action(window, ...args)
    return window !== null
  })
}

/** Registers the handlers for all messages that pages can send to Electron's main process. */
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
    if (window) resizeWindow(window, Math.round(width), Math.round(height), corner)
  })
  listen('window-set-position', (window, x, y) => window?.setPosition(Math.floor(x), Math.floor(y)))
  listen('window-set-device-position', (window, x, y) => {
    if (window) moveWindowToPhysicalPoint(window, x, y)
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
  handleWindowAction('window-maximize', (window) => window.maximize())
  handleWindowAction('window-minimize', (window) => window.minimize())
  handleWindowAction('window-unmaximize', (window) => window.unmaximize())
  handleWindowAction('window-focus', (window) => window.focus())
  handleWindowAction('window-restore', (window) => {
    window.restore()
    window.focus()
  })
  handle('window-is-maximized', (window) => window?.isMaximized() ?? false)
  handle('window-is-minimized', (window) => window?.isMinimized() ?? false)
  handle('window-is-focused', (window) => window?.isFocused() ?? false)
  handleWindowAction('window-set-resizable', (window, resizable) => window.setResizable(resizable))
  handle('get-workarea', () => screen.getPrimaryDisplay().workArea)

  handle('ipcCreateWindow', (_window, options) => createSubWindow(options).id)
  handle('w2w', (window, message) => {
    relayWindowMessage(window, message)
    return true
  })
  listen('window-send-to', (_window, id, channel, ...args) => {
    // Ignore messages on the channel `w2w` here. This channel has a handler of its own, which checks which
    // window has sent the message.
    if (channel !== 'w2w') BrowserWindow.fromId(id)?.webContents.send(channel, ...args)
  })

  listen('open-in-browser', (_window, url) => void openInBrowser(url))
  handle('open-path', (_window, path) => openInDefaultProgram(path))
  handle('clipboard-write-text', (_window, text) => writeClipboard(text))
  handle('clipboard-read-text', () => readClipboard())
  handle('read-file', (_window, path, encoding) => readFileContent(path, encoding))
  handle('save-file', (window, fileName, data) => saveFile(window, fileName, data))
  handle('path-join', (_window, ...parts) => joinPath(...parts))
  handle('open-dialog', (window, request) => letUserChooseFiles(window, request))
  handle('global-shortcut-register', (_window, accelerator) => reserveShortcut(accelerator))
  handle('global-shortcut-unregister', (_window, accelerator) => releaseShortcut(accelerator))
  handle('global-shortcut-unregister-all', () => releaseAllShortcuts())
  handle('protect-secret', (_window, secret) => encryptSecret(secret))
  handle('unprotect-secret', (_window, stored) => decryptSecret(stored))

  handle('get-app-config', async () => ({
    ...config,
    offline_mode: config.offline_mode === true || (await isOfflineFlagSet()),
  }))
  handle('get-plugin-list', () => loadExtensions())
  handle('check-for-updates', () => checkForUpdates())
  listen('quit-and-install-updates', () => quitAndInstallUpdates())
  listen('request-heard', (_window, request, isHandled) => acknowledgePageRequest(request, isHandled))
  listen('leave-consent', (_window, isGiven) => receiveConsentToClose(isGiven))

  handle('main_window_onload', () => {
    // The tray menu contains an additional entry while the main window displays the sign-in page, so update
    // the menu.
    updateTrayMenu()
    return startEngineOnFirstPageLoad()
  })
  handle('tray_change', (_window, { mode, status }) => {
    if (getMainWindow()) changeTray(mode, status)
  })
  handle('set-language', (_window, language) => {
    if (setLanguage(language)) updateTrayMenu()
  })
  handle('enter-offline', () => switchOfflineMode(true))
  handle('exit-offline', () => switchOfflineMode(false))
  handle('offline-status', () => isOfflineFlagSet())
}
