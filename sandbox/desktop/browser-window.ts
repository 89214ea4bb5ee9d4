import { EventEmitter } from 'node:events'
import { setTimeout as sleep } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import type { BrowserWindow as ElectronWindow, BrowserWindowConstructorOptions, Rectangle } from 'electron'
import type { CDPSession, Dialog, Page } from 'playwright'
import { app } from './app'
import { openPage, takeFirstPage } from './chromium'
import { PreventableEvent } from './preventable-event'
import { centred } from './screen'
import { isHeadless } from './switches'
import { WebContents } from './web-contents'

type Calls = Pick<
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

const CLOSE_AGAIN_MS = 500
const TRY_AGAIN_MS = 50
const MOST_TRIES = 20
/** A frameless window on a scaled display is by so much larger than it was told to be. */
const SIZE_SLIP = 1
/** What Chromium takes as the size may differ by so much, since it fills whole pixels of a scaled display. */
const ROUNDING = 2

const windows = new Map<number, BrowserWindow>()

/** Electron refuses other sizes and places. Those of a new window it leaves out unseen, which is refused here too. */
function mustBeWhole(...values: number[]): void {
  for (const value of values) {
    if (!Object.is(value, value | 0)) throw new TypeError(`conversion failure from ${value}`)
  }
}

const isNear = (taken = 0, told: number) => Math.abs(taken - told) <= ROUNDING

/** Asks the page in which it runs. */
const mayUnload = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }))

export class BrowserWindow extends EventEmitter implements Calls {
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

  /** Chromium gives each new window the keyboard; this hands it back. */
  static async raiseFocused(): Promise<void> {
    const window = BrowserWindow.#focused
    if (window) await window.#raise()
  }

  readonly id = ++BrowserWindow.#lastId
  readonly webContents: WebContents
  #page: Promise<Page>
  #frame: Promise<{ cdp: CDPSession; windowId: number }>
  #bounds: Rectangle
  #shownBounds: Rectangle | undefined
  #arranged = Promise.resolve()
  #isVisible: boolean
  #isMaximized = false
  #isMinimized = false
  #isOnTop: boolean

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super()
    const { width = 800, height = 600, x, y, show = true, webPreferences } = options
    mustBeWhole(width, height, x ?? 0, y ?? 0)
    this.#bounds = centred(width, height)
    if (x !== undefined && y !== undefined) Object.assign(this.#bounds, { x, y })
    this.#isVisible = show
    this.#isOnTop = options.alwaysOnTop ?? false
    windows.set(this.id, this)
    app.emit('browser-window-created', {}, this)

    this.#page = Promise.resolve(takeFirstPage() ?? openPage(this.#bounds))
    this.#frame = this.#watch(this.#page)
    this.webContents = new WebContents(this.#page, webPreferences?.preload)
    this.webContents.on('touched', () => this.isFocused() || this.focus())
    if (!isHeadless) this.webContents.on('resized', () => this.#followUser())
    this.#arrange()
    if (show) this.focus()
  }

  async #watch(opening: Promise<Page>) {
    const page = await opening
    const onClose = () => this.#onPageClosed()
    page.once('domcontentloaded', () => this.emit('ready-to-show'))
    page.once('close', onClose)
    page.on('dialog', (dialog) => this.#onDialog(dialog))
    page.once('crash', () => this.#replaceCrashed(page.off('close', onClose)))
    const cdp = await page.context().newCDPSession(page)
    return { cdp, ...(await cdp.send('Browser.getWindowForTarget')) }
  }

  /** Electron shows no box where a page holds its unload: the application may overrule it, or the page stays. */
  #isOverruled(): boolean {
    const event = new PreventableEvent()
    this.webContents.emit('will-prevent-unload', event)
    return event.defaultPrevented
  }

  #onDialog(dialog: Dialog): void {
    const isAccepted = dialog.type() === 'beforeunload' && this.#isOverruled()
    const closing = isAccepted ? dialog.accept() : dialog.dismiss()
    closing.catch(() => {})
  }

  /** Playwright can't load anything into a page that has crashed, so a new window takes its place. */
  #replaceCrashed(page: Page): void {
    this.#page = openPage(this.#bounds).finally(() => page.close())
    this.#frame = this.#watch(this.#page)
    this.#frame.catch(() => this.destroy())
    this.#shownBounds = undefined
    this.#arrange()
    this.webContents.replaceCrashed(this.#page)
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.load(url)
  }

  show(): void {
    this.#isVisible = true
    this.#arrange()
    this.focus()
  }

  showInactive(): void {
    this.#isVisible = true
    this.#arrange()
  }

  hide(): void {
    this.#isVisible = false
    if (BrowserWindow.#focused === this) BrowserWindow.#focused = undefined
    this.#arrange()
  }

  focus(): void {
    if (!this.#isVisible) return
    // Also when it counts as focused: nothing tells of another program's window that covers it.
    void this.#raise()
    if (BrowserWindow.#focused === this) return
    BrowserWindow.#focused = this
    app.emit('browser-window-focus', {}, this)
  }

  async #raise(): Promise<void> {
    if (isHeadless) return
    // A window that is still minimised can't come to the front.
    await this.#arranged
    await this.#page.then((page) => page.bringToFront()).catch(() => {})
  }

  maximize(): void {
    this.#isMaximized = true
    this.#isMinimized = false
    this.show()
  }

  unmaximize(): void {
    this.#isMaximized = false
    this.#arrange()
  }

  minimize(): void {
    this.#isMinimized = true
    if (BrowserWindow.#focused === this) BrowserWindow.#focused = undefined
    this.#arrange()
  }

  restore(): void {
    if (this.#isMinimized) this.#isMinimized = false
    else this.#isMaximized = false
    this.#arrange()
  }

  close(): void {
    const request = new PreventableEvent()
    this.emit('close', request)
    if (!request.defaultPrevented) void this.#closeUnlessHeld()
  }

  async #closeUnlessHeld(): Promise<void> {
    const isFree = await this.#page.then((page) => page.evaluate(mayUnload)).catch(() => true)
    if (isFree || this.#isOverruled()) this.destroy()
  }

  destroy(): void {
    if (!windows.delete(this.id)) return
    if (BrowserWindow.#focused === this) BrowserWindow.#focused = undefined
    this.#closePage().catch(() => {})
    this.emit('closed')
    // An application that doesn't listen ends with its last window.
    if (windows.size === 0 && !app.emit('window-all-closed')) app.quit()
  }

  /** Chromium drops the order to close a page that is just loading, and Playwright gives it only once. */
  async #closePage(): Promise<void> {
    const page = await this.#page
    page.close().catch(() => {})
    const { cdp } = await this.#frame
    const { targetId } = (await cdp.send('Target.getTargetInfo')).targetInfo
    for (;;) {
      await sleep(CLOSE_AGAIN_MS, undefined, { ref: false })
      if (page.isClosed()) return
      await cdp.send('Target.closeTarget', { targetId })
    }
  }

  /** The user has closed Chromium's window: there is nothing left to prevent. */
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
    this.#arrange(centred(this.#bounds.width, this.#bounds.height))
  }

  setSize(width: number, height: number): void {
    mustBeWhole(width, height)
    this.#arrange({ width, height })
  }

  setPosition(x: number, y: number): void {
    mustBeWhole(x, y)
    this.#arrange({ x, y })
  }

  getBounds(): Rectangle {
    return { ...this.#bounds }
  }

  setBounds(bounds: Partial<Rectangle>): void {
    mustBeWhole(...Object.values(bounds))
    this.#arrange(bounds)
  }

  setTitle(title: string): void {
    void this.webContents.executeJavaScript(`document.title = ${JSON.stringify(title)}`)
  }

  /** Whether the window covers those that belong to none: Chromium leaves that to the window system. */
  covers(): boolean {
    return this.#isOnTop && this.#isVisible && !this.#isMinimized
  }

  setAlwaysOnTop(isOnTop: boolean): void {
    this.#isOnTop = isOnTop
  }

  // Chromium leaves these to the window system.
  setResizable(): void {}
  flashFrame(): void {}
  setBackgroundColor(): void {}
  setAutoHideMenuBar(): void {}
  setMenuBarVisibility(): void {}

  /** A real window has buttons and borders of its own. */
  #followUser(): void {
    this.#arranged = this.#arranged
      .then(async () => {
        const { cdp, windowId } = await this.#frame
        const { bounds } = await cdp.send('Browser.getWindowBounds', { windowId })
        this.#isMaximized = bounds.windowState === 'maximized'
        if (bounds.windowState !== 'normal') return
        const { left = 0, top = 0, width = 0, height = 0 } = bounds
        this.#bounds = { x: left, y: top, width: width - SIZE_SLIP, height: height - SIZE_SLIP }
        this.#shownBounds = { ...this.#bounds }
      })
      .catch(() => {})
  }

  /** Brings Chromium's window in line with what the application believes of it. */
  #arrange(change: Partial<Rectangle> = {}): void {
    Object.assign(this.#bounds, change)
    const bounds = { ...this.#bounds }
    const isHidden = !isHeadless && (!this.#isVisible || this.#isMinimized)
    const shownState = this.#isMaximized ? 'maximized' : 'normal'
    this.#arranged = this.#arranged
      .then(async () => {
        const { cdp, windowId } = await this.#frame
        const set = (change: Bounds) => cdp.send('Browser.setWindowBounds', { windowId, bounds: change })
        if (!isHidden && !isDeepStrictEqual(bounds, this.#shownBounds)) {
          this.#shownBounds = bounds
          const { x: left, y: top, width, height } = bounds
          const place = { left, top, width: width + SIZE_SLIP, height: height + SIZE_SLIP }
          await set({ windowState: 'normal' })
          // While the window system still restores the window, Chromium drops its size without a word.
          for (let tries = 0; tries < MOST_TRIES; tries++) {
            await set(place)
            const { bounds: taken } = await cdp.send('Browser.getWindowBounds', { windowId })
            if (isNear(taken.width, place.width) && isNear(taken.height, place.height)) break
            await sleep(TRY_AGAIN_MS)
          }
        }
        // Chromium can't hide a window.
        await set({ windowState: isHidden ? 'minimized' : shownState })
      })
      .catch(() => {})
  }
}
