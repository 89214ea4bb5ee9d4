import type { AppConfig, Language, PluginConfig, TrayChange, UpdateCheckResult } from './app'
import type { SubWindowOptions, W2WMessage, WindowCorner, WorkArea } from './windows'

export interface FileFilter {
  name: string
  extensions: string[]
}

export interface OpenDialogRequest {
  title?: string
  defaultPath?: string
  properties: ('openFile' | 'openDirectory' | 'multiSelections')[]
  filters?: FileFilter[]
}

/** Messages from a page to Electron's main process that return a result. */
export interface InvokeChannels {
  'window-maximize': () => boolean
  'window-minimize': () => boolean
  'window-unmaximize': () => boolean
  'window-focus': () => boolean
  'window-restore': () => boolean
  'window-is-maximized': () => boolean
  'window-is-minimized': () => boolean
  'window-is-focused': () => boolean
  'window-set-resizable': (resizable: boolean) => boolean
  'get-workarea': () => WorkArea
  ipcCreateWindow: (options: SubWindowOptions) => number
  w2w: (message: W2WMessage) => true
  'open-path': (path: string) => true
  'clipboard-write-text': (text: string) => boolean
  'clipboard-read-text': () => string
  /** Returns the content of a file: as text, or as bytes if the encoding is null. */
  'read-file': (path: string, encoding?: string | null) => string | Uint8Array<ArrayBuffer>
  'save-file': (fileName: string, data: string | Uint8Array) => boolean
  'path-join': (...parts: string[]) => string
  'open-dialog': (options: OpenDialogRequest) => string[]
  'global-shortcut-register': (accelerator: string, callback?: unknown) => boolean
  'global-shortcut-unregister': (accelerator: string) => boolean
  'global-shortcut-unregister-all': () => boolean
  /**
   * Encrypts a secret, such as a password, so that it can be stored. Returns null if the operating system
   * offers no encryption.
   */
  'protect-secret': (secret: string) => string | null
  /**
   * Decrypts a secret that `protect-secret` has encrypted. Returns null if another user or another computer
   * has encrypted it. A text that was never encrypted is returned unchanged.
   */
  'unprotect-secret': (stored: string) => string | null
  'get-app-config': () => AppConfig
  'get-plugin-list': () => PluginConfig[]
  'check-for-updates': () => UpdateCheckResult
  main_window_onload: () => true
  /** Sets the language of the tray menu, and of the dialogs that Electron's main process opens. */
  'set-language': (language: Language) => void
  tray_change: (change: TrayChange) => void
  'enter-offline': () => boolean
  'exit-offline': () => boolean
  'offline-status': () => boolean
}

/** Messages from a page to Electron's main process that return nothing. */
export interface SendChannels {
  /** Shows the window, and gives it the keyboard focus unless `focus` is false. */
  'window-show': (focus?: boolean) => void
  'window-hide': () => void
  'window-center': () => void
  'window-set-title': (title: string) => void
  'window-set-size': (width: number, height: number, corner?: WindowCorner) => void
  'window-set-position': (x: number, y: number) => void
  /**
   * Moves the window to a position in physical pixels. Unlike a position in CSS pixels, this is unambiguous
   * even if the monitors have different scale factors.
   */
  'window-set-device-position': (x: number, y: number) => void
  'window-set-menubar': (visible: boolean) => void
  'window-set-always-on-top': (onTop: boolean) => void
  'window-close': (request: { label?: string; confirm?: boolean }) => void
  'window-destroy': () => void
  /** Sends a message to the page of the window with this id. */
  'window-send-to': (windowId: number, channel: string, ...args: unknown[]) => void
  'open-in-browser': (url: string) => void
  'quit-and-install-updates': () => void
  /**
   * Confirms that the page has received a question of Electron's main process, such as whether the window may
   * close. If `isHandled` is false, no code of the page handles this question, so the main process doesn't
   * wait for an answer.
   */
  'request-heard': (request: PageRequest, isHandled: boolean) => void
  /**
   * Whether the page may be closed. The page answers the question `leave-request` with this message, after it
   * has saved its changes or asked the user.
   */
  'leave-consent': (isGiven: boolean) => void
}

/** Messages from Electron's main process to a page, with the type of their data. */
export interface PageChannels {
  /** `AppRuntimeInfo` as JSON. */
  'runtime-info': string
  /** Informs the main window that another window is closing. The number is the id of the closing window. */
  'window-close': number
  'window-close-confirm': true
  /**
   * Asks whether the page may be closed. The reason is either that the window will load another page
   * (`page`), or that the client is about to quit (`client`).
   */
  'leave-request': 'page' | 'client'
  w2w: W2WMessage
  /** A message of the engine, or the progress of its start: a `SchedulerEvent` as Base64-encoded JSON. */
  'scheduler-event': string
  /** `UpdateManifest` as JSON. */
  'update-available': string
  'update-downloaded': string
  /** `UpdateError` as JSON. */
  'update-error': string
  /** `UpdateProgress` as JSON. */
  'download-progress': string
  stop_task: Record<string, never>
  exit_scheduling_mode: Record<string, never>
}

export type InvokeChannel = keyof InvokeChannels
export type SendChannel = keyof SendChannels
export type PageChannel = keyof PageChannels
/**
 * The questions that Electron's main process asks a page before it closes or replaces the page. Every page
 * has to confirm at once that it has received such a question. Otherwise the main process assumes that the
 * page has crashed.
 */
export type PageRequest = 'window-close-confirm' | 'leave-request'

export type PageListener<C extends PageChannel> = (event: unknown, payload: PageChannels[C]) => void

/**
 * The object `window.desktopBridge`, through which a page calls Electron's main process. The preload script
 * defines this object.
 */
export interface DesktopBridge {
  ipc: {
    invoke<C extends InvokeChannel>(
      channel: C,
      ...args: Parameters<InvokeChannels[C]>
    ): Promise<ReturnType<InvokeChannels[C]>>
    send<C extends SendChannel>(channel: C, ...args: Parameters<SendChannels[C]>): void
    sendTo(windowId: number, channel: string, ...args: unknown[]): void
    on<C extends PageChannel>(channel: C, listener: PageListener<C>): void
    off<C extends PageChannel>(channel: C, listener: PageListener<C>): void
  }
  globalShortcut: {
    register(accelerator: string, callback: (...args: unknown[]) => void): Promise<boolean>
    unregister(accelerator: string): Promise<boolean>
    unregisterAll(): Promise<boolean>
  }
  clipboard: {
    readText(): Promise<string>
    writeText(text: string): Promise<boolean>
  }
}
