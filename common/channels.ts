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

/** Page → shell, answered. */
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
  /** The encoding null asks for the bytes. */
  'read-file': (path: string, encoding?: string | null) => string | Uint8Array<ArrayBuffer>
  'save-file': (fileName: string, data: string | Uint8Array) => boolean
  'path-join': (...parts: string[]) => string
  'open-dialog': (options: OpenDialogRequest) => string[]
  'global-shortcut-register': (accelerator: string, callback?: unknown) => boolean
  'global-shortcut-unregister': (accelerator: string) => boolean
  'global-shortcut-unregister-all': () => boolean
  /** Answers the text to store, or null where the system offers no protection. */
  'protect-secret': (secret: string) => string | null
  /** A plain value comes back as it is; null when a protected one can't be opened by this user here. */
  'unprotect-secret': (stored: string) => string | null
  'get-app-config': () => AppConfig
  'get-plugin-list': () => PluginConfig[]
  'check-for-updates': () => UpdateCheckResult
  main_window_onload: () => true
  /** For the shell's own menus and boxes. */
  'set-language': (language: Language) => void
  tray_change: (change: TrayChange) => void
  'enter-offline': () => boolean
  'exit-offline': () => boolean
  'offline-status': () => boolean
}

/** Page → shell, one way. */
export interface SendChannels {
  /** With the keyboard, unless told otherwise. */
  'window-show': (focus?: boolean) => void
  'window-hide': () => void
  'window-center': () => void
  'window-set-title': (title: string) => void
  'window-set-size': (width: number, height: number, corner?: WindowCorner) => void
  'window-set-position': (x: number, y: number) => void
  /** In physical pixels: each monitor may have a scale of its own. */
  'window-set-device-position': (x: number, y: number) => void
  'window-set-menubar': (visible: boolean) => void
  'window-set-always-on-top': (onTop: boolean) => void
  'window-close': (request: { label?: string; confirm?: boolean }) => void
  'window-destroy': () => void
  /** Carries `sendTo` of the bridge from one page to another. */
  'window-send-to': (windowId: number, channel: string, ...args: unknown[]) => void
  'open-in-browser': (url: string) => void
  'quit-and-install-updates': () => void
  /** The answer to every `PageRequest`, at once: whether anything in the page sees to it. */
  'request-heard': (request: PageRequest, isHandled: boolean) => void
  /** The later answer to `leave-request`. */
  'leave-consent': (isGiven: boolean) => void
}

/** Shell → page, with what each carries. */
export interface PageChannels {
  /** `AppRuntimeInfo` as JSON text. */
  'runtime-info': string
  /** Id of a sub-window that is closing. */
  'window-close': number
  'window-close-confirm': true
  /** The page is about to go, for another page or with the client: may it? */
  'leave-request': 'page' | 'client'
  w2w: W2WMessage
  /** Base64 text of an `SchedulerEvent`. */
  'scheduler-event': string
  /** `UpdateManifest` as JSON text. */
  'update-available': string
  'update-downloaded': string
  /** `UpdateError` as JSON text. */
  'update-error': string
  /** `UpdateProgress` as JSON text. */
  'download-progress': string
  stop_task: Record<string, never>
  exit_scheduling_mode: Record<string, never>
}

export type InvokeChannel = keyof InvokeChannels
export type SendChannel = keyof SendChannels
export type PageChannel = keyof PageChannels
/** What the shell asks of a page that may be gone or hang. */
export type PageRequest = 'window-close-confirm' | 'leave-request'

export type PageListener<C extends PageChannel> = (event: unknown, payload: PageChannels[C]) => void

/** What the bridge script publishes on each page's window as `desktopBridge`. */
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
