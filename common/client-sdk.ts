import type { AppConfig, PluginConfig, UpdateCheckResult } from './app'
import type { DesktopBridge, InvokeChannel, InvokeChannels, PageChannel, PageChannels } from './channels'
import type { SubWindowOptions, W2WMessage, WindowCorner, WorkArea } from './windows'

/**
 * Lets a page control its window. In an ordinary browser, this object is replaced by functions without
 * effect. Some of them return nothing, so the types here include `void`.
 */
export interface WindowManager {
  readonly platform?: 'desktop'
  readonly windows: Map<string, unknown>
  /** Opens a window and returns its id. Calls `onClose` when that window closes. */
  createWindow(options: SubWindowOptions, onClose?: () => void): Promise<number>
  emitTo(message: W2WMessage): Promise<boolean>
  /** Shows the window. If `focus` is false, the keyboard focus stays where it is. */
  showWindow(focus?: boolean): Promise<void>
  hideWindow(): Promise<void>
  /**
   * Maximises the window. If the window is already maximised, restores it unless `force` is true. Returns
   * whether the window is maximised now.
   */
  maximizeWindow(force?: boolean): Promise<boolean>
  minimizeWindow(): Promise<boolean> | void
  restoreWindow(): Promise<boolean> | void
  /** Closes this window or, if a label is given, all windows with that label. */
  closeWindow(label?: string): void
  getScaleFactor(): Promise<number>
  scaleFactor(): Promise<number>
  setWindowSize(size?: { width?: number; height?: number; corner?: WindowCorner }): Promise<void>
  setWindowAlwaysOnTop(onTop?: boolean): Promise<void>
  isMaximized(): Promise<boolean>
  isMinimized(): Promise<boolean>
  foucsWindow(): Promise<void> | void
  restoreLoginWindow(): void
  centerWindow(): void
  getScreenWorkArea(): Promise<WorkArea> | void
  /**
   * Moves the window to a position in physical pixels. If no monitor shows this
   * position, uses the nearest monitor.
   */
  setWindowPosition(x?: number, y?: number): Promise<void>
  /** Moves the window to a position in CSS pixels. */
  setLogicalWindowPosition?(x?: number, y?: number): Promise<void>
  showDecorations(): void
  hideDecorations(): void
  /**
   * Moves the log window to the bottom right corner of the screen. If `collapsed` is
   * true, shows only a narrow strip.
   */
  minLogWindow(collapsed: boolean): void
  /** Calls `listener` when the window's size changes. Returns a function that removes the listener. */
  onWindowResize(listener: () => void): Promise<() => void>
  /**
   * Calls `callback` when the user wants to close the window. The window only closes if the page then closes
   * it. Returns a function that removes the callback.
   */
  onWindowClose(callback: () => void): () => void
  /**
   * Calls `mayLeave` before the client quits or another page replaces this one. If the result is false, the
   * page stays. Returns a function that removes the callback.
   */
  onLeaveRequest(mayLeave: (exit: PageChannels['leave-request']) => Promise<boolean>): () => void
}

export interface ShowDialogOptions {
  file_type: 'folder' | 'file' | 'files'
  /** Allowed file extensions, with or without a dot. */
  filters?: string[]
  multiple?: boolean
  defaultPath?: string
}

export interface UtilsManager {
  readonly isBrowser?: true
  getAppEnv(): 'desktop' | 'browser'
  getAppPath(): Promise<string>
  getAppVersion(): Promise<string>
  getUserPath(): Promise<string>
  getResourcePath(): Promise<string>
  getBuildInfo(): Promise<string>
  getSystemEnv(): Promise<string>
  getAppConfig(): Promise<AppConfig>
  /**
   * Calls `callback` for each message of the shell on this channel. Returns a
   * function that removes the callback.
   */
  listenEvent<C extends PageChannel>(channel: C, callback: (payload: PageChannels[C]) => void): () => void
  readFile(path: string, encoding?: string): Promise<string>
  readFile(path: string, encoding: null): Promise<Uint8Array<ArrayBuffer>>
  /** Asks the user where to save a file. Returns false if the user cancels or the file can't be saved. */
  saveFile(fileName: string, data: string | Uint8Array<ArrayBuffer>): Promise<boolean>
  invoke<C extends InvokeChannel>(
    channel: C,
    ...args: Parameters<InvokeChannels[C]>
  ): Promise<ReturnType<InvokeChannels[C]>>
  openInBrowser(url: string): void
  /** Opens the folder that contains the engine's extensions for web browsers. */
  openPlugins(): Promise<void>
  pathJoin(parts: string[]): Promise<string>
  playVideo(path: string): void
  /** Opens a file or folder in its default program, and copies its path to the clipboard. */
  shellopen(path: string): Promise<void>
  /** Lets the user choose files or a folder. Returns the chosen paths. */
  showDialog(options: ShowDialogOptions): Promise<string[]>
  getPluginList(): Promise<PluginConfig[]>
}

export interface ClipboardManager {
  readClipboardText(): Promise<string>
  writeClipboardText(text: string): Promise<void>
}

export interface UpdaterManager {
  checkUpdate(): Promise<UpdateCheckResult>
  quitAndInstall(): Promise<void>
}

export interface ShortCutManager {
  readonly baseShortCut: string
  readonly toolbarShortCut: readonly string[]
  register(accelerator: string, callback: (...args: unknown[]) => void): void
  unregister(accelerator: string): void
  unregisterAll(): void
  regeisterToolbar(): void
  regeisterFlow(): void
}

declare global {
  /**
   * Position of the usable area of the page's monitor. Browsers support these properties, but
   * TypeScript doesn't declare them.
   */
  interface Screen {
    readonly availLeft: number
    readonly availTop: number
  }

  interface Window {
    /** Defined by the bridge script. Missing in an ordinary browser. */
    desktopBridge?: DesktopBridge
    WindowManager?: WindowManager
    UtilsManager?: UtilsManager
    ClipboardManager?: ClipboardManager
    UpdaterManager?: UpdaterManager
    ShortCutManager?: ShortCutManager
  }
}
