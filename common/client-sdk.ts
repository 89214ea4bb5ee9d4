import type { AppConfig, PluginConfig, UpdateCheckResult } from './app'
import type { DesktopBridge, InvokeChannel, InvokeChannels, PageChannel, PageChannels } from './channels'
import type { SubWindowOptions, W2WMessage, WindowCorner, WorkArea } from './windows'

/**
 * Lets a page control its window. In an ordinary browser, most of these functions do nothing and return
 * undefined, so their types include `void`.
 */
export interface WindowManager {
  readonly platform?: 'desktop'
  readonly windows: Map<string, unknown>
  /** Opens a window and returns its id. Calls `onClose` when that window closes. */
  createWindow(options: SubWindowOptions, onClose?: () => void): Promise<number>
  emitTo(message: W2WMessage): Promise<boolean>
  /** Shows the window. If `focus` is false, the window doesn't take the keyboard focus. */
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
   * Moves the window to a position in physical pixels. If this position is outside of all monitors, the
   * window moves to the nearest monitor.
   */
  setWindowPosition(x?: number, y?: number): Promise<void>
  /** Moves the window to a position in CSS pixels. */
  setLogicalWindowPosition?(x?: number, y?: number): Promise<void>
  showDecorations(): void
  hideDecorations(): void
  /**
   * Moves the log window to the bottom right corner of the screen. If `collapsed` is true, the window becomes
   * a narrow strip.
   */
  minLogWindow(collapsed: boolean): void
  /** Calls `listener` when the window's size changes. Returns a function that removes the listener. */
  onWindowResize(listener: () => void): Promise<() => void>
  /**
   * Calls `callback` when the user wants to close the main window, which stays open until the page calls
   * `closeWindow`. Other windows close without calling it. Returns a function that removes the callback.
   */
  onWindowClose(callback: () => void): () => void
  /**
   * Calls `mayLeave` before the client quits, or before the window loads another page. If `mayLeave` resolves
   * to false, the page stays open. Returns a function that removes the callback.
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
   * Calls `callback` for each message that Electron's main process sends on this channel. Returns a function
   * that removes the callback.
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
  /**
   * Opens the folder with the browser extensions, which the user has to install in a web browser before
   * robots can control it.
   */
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
   * Left and top edge of the monitor that displays this page, not counting the taskbar. Browsers support
   * these properties, but TypeScript doesn't declare them.
   */
  interface Screen {
    readonly availLeft: number
    readonly availTop: number
  }

  interface Window {
    /** Lets the page call Electron's main process. Undefined in an ordinary browser. */
    desktopBridge?: DesktopBridge
    WindowManager?: WindowManager
    UtilsManager?: UtilsManager
    ClipboardManager?: ClipboardManager
    UpdaterManager?: UpdaterManager
    ShortCutManager?: ShortCutManager
  }
}
