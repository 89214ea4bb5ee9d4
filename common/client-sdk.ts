import type { AppConfig, PluginConfig, UpdateCheckResult } from './app'
import type { DesktopBridge, InvokeChannel, InvokeChannels, PageChannel, PageChannels } from './channels'
import type { SubWindowOptions, W2WMessage, WindowCorner, WorkArea } from './windows'

/**
 * What the client SDK offers a page, and what stands in for it in an ordinary browser. There some operations
 * answer nothing, and one is missing.
 */
export interface WindowManager {
  readonly platform?: 'desktop'
  readonly windows: Map<string, unknown>
  /** Answers the new window's id; `onClose` is called when that window closes. */
  createWindow(options: SubWindowOptions, onClose?: () => void): Promise<number>
  emitTo(message: W2WMessage): Promise<boolean>
  /** Without `focus` the user goes on typing where they are. */
  showWindow(focus?: boolean): Promise<void>
  hideWindow(): Promise<void>
  /** Maximises, or undoes it unless forced; answers whether the window is maximised now. */
  maximizeWindow(force?: boolean): Promise<boolean>
  minimizeWindow(): Promise<boolean> | void
  restoreWindow(): Promise<boolean> | void
  /** Closes this window, or the one with the label. */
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
  /** In physical pixels; on the nearest monitor, where the place is on none. */
  setWindowPosition(x?: number, y?: number): Promise<void>
  /** In the page's pixels. */
  setLogicalWindowPosition?(x?: number, y?: number): Promise<void>
  showDecorations(): void
  hideDecorations(): void
  /** Docks the log window to the corner of the screen, as a strip or in full width. */
  minLogWindow(collapsed: boolean): void
  /** Answers a function that ends the listening. */
  onWindowResize(listener: () => void): Promise<() => void>
  /** The user asks to close the window; the page decides. Answers a function that ends the listening. */
  onWindowClose(callback: () => void): () => void
  /** The client ends or starts over, once the page agrees to go. Answers a function that ends the listening. */
  onLeaveRequest(mayLeave: (way: PageChannels['leave-request']) => Promise<boolean>): () => void
}

export interface ShowDialogOptions {
  file_type: 'folder' | 'file' | 'files'
  /** File-name extensions, with or without their dot. */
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
  /** Answers a function that ends the listening. */
  listenEvent<C extends PageChannel>(channel: C, callback: (payload: PageChannels[C]) => void): () => void
  readFile(path: string, encoding?: string): Promise<string>
  readFile(path: string, encoding: null): Promise<Uint8Array<ArrayBuffer>>
  /** Answers false when the user cancels. */
  saveFile(fileName: string, data: string | Uint8Array<ArrayBuffer>): Promise<boolean>
  invoke<C extends InvokeChannel>(
    channel: C,
    ...args: Parameters<InvokeChannels[C]>
  ): Promise<ReturnType<InvokeChannels[C]>>
  openInBrowser(url: string): void
  /** Opens the folder of the engine's browser extensions. */
  openPlugins(): Promise<void>
  pathJoin(parts: string[]): Promise<string>
  playVideo(path: string): void
  /** Opens a file or folder with the system, and leaves its path on the clipboard. */
  shellopen(path: string): Promise<void>
  /** Answers the chosen paths. */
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
  /** Where the free area of the page's monitor begins; browsers know more than the language's own types. */
  interface Screen {
    readonly availLeft: number
    readonly availTop: number
  }

  interface Window {
    /** Put there by the bridge script; missing in an ordinary browser. */
    desktopBridge?: DesktopBridge
    WindowManager?: WindowManager
    UtilsManager?: UtilsManager
    ClipboardManager?: ClipboardManager
    UpdaterManager?: UpdaterManager
    ShortCutManager?: ShortCutManager
  }
}
