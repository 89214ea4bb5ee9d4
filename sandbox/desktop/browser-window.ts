import { EventEmitter } from 'node:events'
import { setTimeout as sleep } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import type { BrowserWindow as ElectronWindow, BrowserWindowConstructorOptions, Rectangle } from 'electron'
import type { CDPSession, Dialog, Page } from 'playwright'
import { app } from './app'
import { openPage, takeUnusedStartPage } from './chromium'
import { PreventableEvent } from './preventable-event'
import { getCentredBounds } from './screen'
import { isHeadless } from './switches'
import { WebContents } from './web-contents'

type ImplementedMembers = Pick<
  ElectronWindow,
  | 'id'
  | 'loadURL'
  | 'show'
  | 'showInactive'
  | 'hide'
  | 'center'
  | 'focus'
  | 'maximize'
  | 'unmaximize'
  | 'minimize'
  | 'restore'
  | 'close'
  | 'destroy'
  | 'isVisible'
  | 'isFocused'
  | 'isMaximized'
  | 'isMinimized'
  | 'isDestroyed'
  | 'setTitle'
  | 'setSize'
  | 'setPosition'
  | 'getBounds'
  | 'setBounds'
  | 'setResizable'
  | 'setAlwaysOnTop'
  | 'flashFrame'
  | 'setBackgroundColor'
  | 'setAutoHideMenuBar'
  | 'setMenuBarVisibility'
>

interface Bounds {
  left?: number
  top?: number
  width?: number
  height?: number
  windowState?: 'normal' | 'minimized' | 'maximized'
}

const CLOSE_RETRY_DELAY_MS = 500
const RESIZE_RETRY_DELAY_MS = 50
const MAX_RESIZE_ATTEMPTS = 20
/** Imitates Electron: on a scaled display, a frameless window is this many pixels larger than requested. */
const EXTRA_SIZE = 1
/**
 * On a scaled display, the size that Chromium reports may differ from the requested size by this many pixels.
 */
const SIZE_TOLERANCE = 2

const windows = new Map<number, BrowserWindow>()

/**
 * Throws an error unless all values are 32-bit integers, as Electron does when a window is moved or resized.
 * For a new window, Electron ignores wrong values silently, but the sandbox reports them to the developer.
 */
function throwUnlessInt32(...values: number[]): void {
  for (const value of values) {
    if (!Object.is(value, value | 0)) throw new TypeError(`conversion failure from ${value}`)
  }
}

const isNear = (actual = 0, requested: number) => Math.abs(actual - requested) <= SIZE_TOLERANCE

/**
 * Runs in the page. Returns false if a `beforeunload` listener of the page prevents the window from closing.
 */
const allowsUnload = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }))

export class BrowserWindow extends EventEmitter implements ImplementedMembers {
  static #lastId = 0
  static #focused: BrowserWindow | undefined

  static fromId(id: number): BrowserWindow | null {
    return windows.get(id) ?? null
  }

  static fromWebContents(contents: WebContents): BrowserWindow | null {
    return [...windows.values()].find((window) => window.webContents === contents) ?? null
  }

  static getAllWindows(): BrowserWindow[] {
    return [...windows.values()]
  }

  static getFocusedWindow(): BrowserWindow | null {
    return BrowserWindow.#focused ?? null
  }

  /**
   * Chromium moves the keyboard focus to every window that it opens. This function moves the focus back to
   * the window that had it before.
   */
  static async restoreFocus(): Promise<void> {
    const window = BrowserWindow.#focused
    if (window) await window.#raise()
  }

  readonly id = ++BrowserWindow.#lastId
  readonly webContents: WebContents
  #page: Promise<Page>
  #chromiumWindow: Promise<{ cdp: CDPSession; windowId: number }>
  #bounds: Rectangle
  #appliedBounds: Rectangle | undefined
  #pendingUpdate = Promise.resolve()
  #isVisible: boolean
  #isMaximized = false
  #isMinimized = false
  #isOnTop: boolean

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super()
    const { width = 800, height = 600, x, y, show = true, webPreferences } = options
    throwUnlessInt32(width, height, x ?? 0, y ?? 0)
    this.#bounds = getCentredBounds(width, height)
    if (x !== undefined && y !== undefined) Object.assign(this.#bounds, { x, y })
    this.#isVisible = show
    this.#isOnTop = options.alwaysOnTop ?? false
    windows.set(this.id, this)
    app.emit('browser-window-created', {}, this)

    this.#page = Promise.resolve(takeUnusedStartPage() ?? openPage(this.#bounds))
    this.#chromiumWindow = this.#watch(this.#page)
    this.webContents = new WebContents(this.#page, webPreferences?.preload)
    this.webContents.on('touched', () => this.isFocused() || this.focus())
    if (!isHeadless) this.webContents.on('resized', () => this.#readUserChanges())
    this.#updateChromiumWindow()
    if (show) this.focus()
  }

  async #watch(pagePromise: Promise<Page>) {
    const page = await pagePromise
    const onClose = () => this.#onPageClosed()
    page.once('domcontentloaded', () => this.emit('ready-to-show'))
    page.once('close', onClose)
    page.on('dialog', (dialog) => this.#onDialog(dialog))
    page.once('crash', () => this.#replaceCrashed(page.off('close', onClose)))
    const cdp = await page.context().newCDPSession(page)
    return { cdp, ...(await cdp.send('Browser.getWindowForTarget')) }
  }

  /**
   * Whether the application wants to close or leave the page although a `beforeunload` listener of the page
   * has objected. Electron doesn't ask the user, but the application, with the event `will-prevent-unload`.
   */
  #overrulesUnloadHandler(): boolean {
    const event = new PreventableEvent()
    this.webContents.emit('will-prevent-unload', event)
    return event.defaultPrevented
  }

  #onDialog(dialog: Dialog): void {
    const isAccepted = dialog.type() === 'beforeunload' && this.#overrulesUnloadHandler()
    const closing = isAccepted ? dialog.accept() : dialog.dismiss()
    closing.catch(() => {})
  }

  /**
   * Opens a new page in place of a crashed one, because Playwright can't load anything into a crashed page.
   */
  #replaceCrashed(page: Page): void {
    this.#page = openPage(this.#bounds).finally(() => page.close())
    this.#chromiumWindow = this.#watch(this.#page)
    this.#chromiumWindow.catch(() => this.destroy())
    this.#appliedBounds = undefined
    this.#updateChromiumWindow()
    this.webContents.replaceCrashed(this.#page)
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.load(url)
  }

  show(): void {
    this.#isVisible = true
    this.#updateChromiumWindow()
    this.focus()
  }

  showInactive(): void {
    this.#isVisible = true
    this.#updateChromiumWindow()
  }

  hide(): void {
    this.#isVisible = false
    if (BrowserWindow.#focused === this) BrowserWindow.#focused = undefined
    this.#updateChromiumWindow()
  }

  focus(): void {
    if (!this.#isVisible) return
    // Bring the window to the front even if it already has the focus according to `BrowserWindow.#focused`. A
    // window of another program may cover it, and Chromium doesn't report that.
    void this.#raise()
    if (BrowserWindow.#focused === this) return
    BrowserWindow.#focused = this
    app.emit('browser-window-focus', {}, this)
  }

  async #raise(): Promise<void> {
    if (isHeadless) return
    // Wait for earlier changes of the window's state, because a minimised window can't be brought to the
    // front.
    await this.#pendingUpdate
    await this.#page.then((page) => page.bringToFront()).catch(() => {})
  }

  maximize(): void {
    this.#isMaximized = true
    this.#isMinimized = false
    this.show()
  }

  unmaximize(): void {
    this.#isMaximized = false
    this.#updateChromiumWindow()
  }

  minimize(): void {
    this.#isMinimized = true
    if (BrowserWindow.#focused === this) BrowserWindow.#focused = undefined
    this.#updateChromiumWindow()
  }

  restore(): void {
    if (this.#isMinimized) this.#isMinimized = false
    else this.#isMaximized = false
    this.#updateChromiumWindow()
  }

  close(): void {
    const request = new PreventableEvent()
    this.emit('close', request)
    if (!request.defaultPrevented) void this.#closeIfAllowed()
  }

  async #closeIfAllowed(): Promise<void> {
    const isAllowed = await this.#page.then((page) => page.evaluate(allowsUnload)).catch(() => true)
    if (isAllowed || this.#overrulesUnloadHandler()) this.destroy()
  }

  destroy(): void {
    if (!windows.delete(this.id)) return
    if (BrowserWindow.#focused === this) BrowserWindow.#focused = undefined
    this.#closePage().catch(() => {})
    this.emit('closed')
    // As in Electron, the application quits when its last window is closed, unless it listens to the event
    // `window-all-closed`.
    if (windows.size === 0 && !app.emit('window-all-closed')) app.quit()
  }

  /**
   * Closes the page. Chromium ignores this command while the page is loading, so the command is repeated
   * until the page is closed.
   */
  async #closePage(): Promise<void> {
    const page = await this.#page
    page.close().catch(() => {})
    const { cdp } = await this.#chromiumWindow
    const { targetId } = (await cdp.send('Target.getTargetInfo')).targetInfo
    for (;;) {
      await sleep(CLOSE_RETRY_DELAY_MS, undefined, { ref: false })
      if (page.isClosed()) return
      await cdp.send('Target.closeTarget', { targetId })
    }
  }

  /**
   * Called when the user has closed Chromium's window. Emits the event `close`, as Electron does, although
   * the application can't prevent the closing any more.
   */
  #onPageClosed(): void {
    if (!windows.has(this.id)) return
    this.emit('close', new PreventableEvent())
    this.destroy()
  }

  isVisible(): boolean {
    return this.#isVisible
  }

  isFocused(): boolean {
    return BrowserWindow.#focused === this
  }

  isMaximized(): boolean {
    return this.#isMaximized
  }

  isMinimized(): boolean {
    return this.#isMinimized
  }

  isDestroyed(): boolean {
    return !windows.has(this.id)
  }

  center(): void {
    this.#updateChromiumWindow(getCentredBounds(this.#bounds.width, this.#bounds.height))
  }

  setSize(width: number, height: number): void {
    throwUnlessInt32(width, height)
    this.#updateChromiumWindow({ width, height })
  }

  setPosition(x: number, y: number): void {
    throwUnlessInt32(x, y)
    this.#updateChromiumWindow({ x, y })
  }

  getBounds(): Rectangle {
    return { ...this.#bounds }
  }

  setBounds(bounds: Partial<Rectangle>): void {
    throwUnlessInt32(...Object.values(bounds))
    this.#updateChromiumWindow(bounds)
  }

  setTitle(title: string): void {
    void this.webContents.executeJavaScript(`document.title = ${JSON.stringify(title)}`)
  }

  /**
   * Whether a dialog without a parent window would open behind this window in Electron, because the
   * application keeps this window on top. In the sandbox, the dialog would be visible, because Chromium can't
   * keep a window on top.
   */
  coversDialogs(): boolean {
    return this.#isOnTop && this.#isVisible && !this.#isMinimized
  }

  setAlwaysOnTop(isOnTop: boolean): void {
    this.#isOnTop = isOnTop
  }

  // These methods of Electron do nothing here, because Chromium has no commands for such settings.
  setResizable(): void {}
  flashFrame(): void {}
  setBackgroundColor(): void {}
  setAutoHideMenuBar(): void {}
  setMenuBarVisibility(): void {}

  /** Reads the new position and size of Chromium's window after the user has moved or resized it. */
  #readUserChanges(): void {
    this.#pendingUpdate = this.#pendingUpdate
      .then(async () => {
        const { cdp, windowId } = await this.#chromiumWindow
        const { bounds } = await cdp.send('Browser.getWindowBounds', { windowId })
        this.#isMaximized = bounds.windowState === 'maximized'
        if (bounds.windowState !== 'normal') return
        const { left = 0, top = 0, width = 0, height = 0 } = bounds
        this.#bounds = { x: left, y: top, width: width - EXTRA_SIZE, height: height - EXTRA_SIZE }
        this.#appliedBounds = { ...this.#bounds }
      })
      .catch(() => {})
  }

  /** Gives Chromium's window the position, size and state that the application has requested. */
  #updateChromiumWindow(change: Partial<Rectangle> = {}): void {
    Object.assign(this.#bounds, change)
    const bounds = { ...this.#bounds }
    const isHidden = !isHeadless && (!this.#isVisible || this.#isMinimized)
    const shownState = this.#isMaximized ? 'maximized' : 'normal'
    this.#pendingUpdate = this.#pendingUpdate
      .then(async () => {
        const { cdp, windowId } = await this.#chromiumWindow
        const set = (change: Bounds) => cdp.send('Browser.setWindowBounds', { windowId, bounds: change })
        if (!isHidden && !isDeepStrictEqual(bounds, this.#appliedBounds)) {
          this.#appliedBounds = bounds
          const { x: left, y: top, width, height } = bounds
          const wanted = { left, top, width: width + EXTRA_SIZE, height: height + EXTRA_SIZE }
          await set({ windowState: 'normal' })
          // Chromium silently ignores a new size while the window changes back from minimised or maximised to
          // normal. So repeat the command until the window has the right size.
          for (let attempt = 0; attempt < MAX_RESIZE_ATTEMPTS; attempt++) {
            await set(wanted)
            const { bounds: actual } = await cdp.send('Browser.getWindowBounds', { windowId })
            if (isNear(actual.width, wanted.width) && isNear(actual.height, wanted.height)) break
            await sleep(RESIZE_RETRY_DELAY_MS)
          }
        }
        // Chromium can't hide a window, so a hidden window is minimised.
        await set({ windowState: isHidden ? 'minimized' : shownState })
      })
      .catch(() => {})
  }
}
