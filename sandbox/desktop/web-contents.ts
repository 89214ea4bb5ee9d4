import { EventEmitter } from 'node:events'
import type { HandlerDetails, WebContents as ElectronWebContents, WindowOpenHandlerResponse } from 'electron'
import type { Page } from 'playwright'
import { ipcMain } from './ipc-main'
import { isApplicationWindow, setPageMessageHandler, loadWithoutHistory } from './chromium'
import { MESSAGE_EVENT_NAME, buildPreloadScript } from './preload'
import { passRequestsToApplication } from './pass-requests-to-application'
import { defaultSession } from './session'
import { replaceHttpsWithSchemes, mapStrings, replaceApplicationSchemesWithHttps } from './web-address'

type ImplementedMembers = Pick<ElectronWebContents, 'getURL' | 'send' | 'executeJavaScript' | 'isDestroyed'>

type OpenHandler = (details: Pick<HandlerDetails, 'url'>) => WindowOpenHandlerResponse

/** An error with the same code and message as the errors of Electron's `loadURL`. */
class LoadError extends Error {
  readonly code: string

  constructor(reason: string, url: string) {
    const code = reason.includes('interrupted by another navigation')
      ? 'ERR_ABORTED'
      : (/ERR_\w+/.exec(reason)?.[0] ?? 'ERR_FAILED')
    super(`${code} loading '${url}'`)
    this.code = code
  }
}

export class WebContents extends EventEmitter implements ImplementedMembers {
  #page: Promise<Page>
  readonly #preload: string | undefined
  readonly #origins = new Set<string>()
  #openHandler: OpenHandler | undefined
  #url = ''
  #isDestroyed = false
  /** The address that the application is loading at the moment. */
  #loading: string | undefined

  constructor(page: Promise<Page>, preload: string | undefined) {
    super()
    this.#preload = preload
    this.#page = this.#attach(page)
  }

  /** Continues with a new, empty page after the previous page has crashed. */
  replaceCrashed(page: Promise<Page>): void {
    this.#origins.clear()
    this.#page = this.#attach(page)
    // Ignore errors of the new page. They occur if the application closes the window as soon as it gets the
    // event below.
    this.#page.catch(() => {})
    this.emit('render-process-gone', {}, { reason: 'crashed' })
  }

  async #attach(pagePromise: Promise<Page>): Promise<Page> {
    const page = await pagePromise
    const onClose = () => (this.#isDestroyed = true)
    page.on('close', onClose).on('crash', () => page.off('close', onClose))
    page.on('framenavigated', (frame) => {
      if (frame === page.mainFrame()) this.#url = replaceHttpsWithSchemes(frame.url())
    })
    setPageMessageHandler(page, (frame, kind, channel, ...args) => {
      const isOwn = frame === page.mainFrame() && this.#origins.has(new URL(frame.url()).origin)
      return isOwn ? this.#receive(kind, String(channel), args) : undefined
    })
    const cdp = await page.context().newCDPSession(page)
    cdp.on('Page.windowOpen', ({ url }) => {
      if (!isApplicationWindow(url)) this.#openHandler?.({ url: replaceHttpsWithSchemes(url) })
    })
    cdp.on('Page.frameNavigated', ({ frame }) => frame.parentId === undefined && this.emit('did-navigate'))
    await passRequestsToApplication(cdp, (url) => this.#mayNavigate(url))
    return page
  }

  async #receive(kind: unknown, channel: string, args: unknown[]): Promise<unknown> {
    if (kind === 'event') return this.emit(channel)
    const texts = args.map((argument) => mapStrings(argument, replaceHttpsWithSchemes))
    const event = { sender: this, senderFrame: { url: this.#url } }
    if (kind === 'invoke') {
      return mapStrings(await ipcMain.callHandler(event, channel, texts), replaceApplicationSchemesWithHttps)
    }
    // Emit the event later. If a listener then throws an error, it's an uncaught exception of the
    // application, as in Electron. Otherwise, the error would be sent to the page.
    process.nextTick(() => ipcMain.emit(channel, event, ...texts))
    return undefined
  }

  #mayNavigate(address: string): boolean {
    if (address === this.#loading) return true
    let isAllowed = true
    this.emit('will-navigate', {
      url: replaceHttpsWithSchemes(address),
      preventDefault: () => (isAllowed = false),
    })
    return isAllowed
  }

  async load(url: string): Promise<void> {
    const address = replaceApplicationSchemesWithHttps(url)
    const page = await this.#page
    const { origin } = new URL(address)
    // Pages without an origin, such as `data:` addresses, can't get any permissions.
    if (origin !== 'null' && !this.#origins.has(origin)) {
      this.#origins.add(origin)
      await Promise.all([
        this.#preload && page.addInitScript(buildPreloadScript(this.#preload, origin)),
        defaultSession.grantPermissions(url, origin),
      ])
    }
    this.#loading = address
    try {
      await loadWithoutHistory(page, address)
    } catch (error) {
      throw new LoadError(String(error), url)
    } finally {
      this.#loading = undefined
    }
  }

  getURL(): string {
    return this.#url
  }

  isDestroyed(): boolean {
    return this.#isDestroyed
  }

  send(channel: string, ...args: unknown[]): void {
    const detail = [
      channel,
      ...structuredClone(args).map((argument) => mapStrings(argument, replaceApplicationSchemesWithHttps)),
    ]
    const message = { name: MESSAGE_EVENT_NAME, detail, origins: [...this.#origins] }
    const deliver = ({ name, detail, origins }: typeof message) => {
      if (origins.includes(location.origin)) window.dispatchEvent(new CustomEvent(name, { detail }))
    }
    // Ignore the error that occurs if the page is being closed or replaced. Such a page doesn't get the
    // message.
    void this.#page.then((page) => page.evaluate(deliver, message)).catch(() => {})
  }

  async executeJavaScript(code: string): Promise<unknown> {
    return (await this.#page).evaluate(code)
  }

  setWindowOpenHandler(handler: OpenHandler): void {
    this.#openHandler = handler
  }
}
