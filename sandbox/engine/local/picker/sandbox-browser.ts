import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { BrowserContext, Page } from 'playwright'
import { hasDisplay } from '../../../host/display'
import { findChromium } from '../../../host/find-chromium.mjs'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { PRACTICE_SITE, getPracticeFile } from './practice-site'

const BLANK = 'about:blank'

export const removeQuery = (address: string): string => address.replace(/[?#].*/s, '')

/**
 * Returns the first line of an error message of the browser. This line contains the reason, and the other
 * lines are only a log.
 */
export const getBrowserErrorReason = (browserError: unknown): string =>
  (browserError instanceof Error ? browserError.message : String(browserError))
    .replace(/^\w+\.\w+: /, '')
    .split('\n', 1)
    .join()

/**
 * The browser in which users select elements and robots open web pages. It is started when it is needed for
 * the first time, and ends together with the engine.
 */
export class SandboxBrowser {
  private readonly profile: string
  private running?: Promise<BrowserContext>
  private showing?: Promise<BrowserContext>

  constructor(workFolder: string) {
    this.profile = join(workFolder, 'sandbox-browser')
  }

  async context(): Promise<BrowserContext> {
    // When the user closes the last window, Chromium begins to shut down and can't open new windows. So wait
    // until Chromium has ended, and start it again.
    const running = await this.running
    if (running?.pages().length === 0) await running.close()
    return (this.running ??= this.launch().catch((error: unknown) => {
      this.running = undefined
      const reason = getBrowserErrorReason(error)
      throw new Failure(t(`沙箱浏览器无法启动：${reason}`, `The sandbox's browser cannot start: ${reason}`))
    }))
  }

  /** Returns all open tabs, the newest first. Returns an empty list if the browser isn't running. */
  async tabs(): Promise<Page[]> {
    const pages = (await this.running)?.pages() ?? []
    return pages.filter((page) => page.url() !== BLANK).reverse()
  }

  /**
   * Returns the tab that shows this address. If there is none, returns a tab whose address differs only after
   * the `?` or `#`, because this part often changes while a web page is being used.
   */
  async tabAt(address: string): Promise<Page | undefined> {
    const tabs = await this.tabs()
    return (
      tabs.find((tab) => tab.url() === address) ??
      tabs.find((tab) => removeQuery(tab.url()) === removeQuery(address))
    )
  }

  async open(address: string, tab?: Page): Promise<Page> {
    const context = await this.context()
    const page = tab ?? context.pages().find((one) => one.url() === BLANK) ?? (await context.newPage())
    try {
      await page.goto(address)
    } catch (error) {
      const reason = getBrowserErrorReason(error)
      throw new Failure(t(`无法打开“${address}”：${reason}`, `"${address}" cannot be opened: ${reason}`))
    }
    await page.bringToFront()
    return page
  }

  async showAt(address: string): Promise<Page> {
    const tab = await this.tabAt(address)
    await tab?.bringToFront()
    return tab ?? this.open(address)
  }

  /**
   * Opens the browser, so that the user can select an element. If several tabs are open, the active tab stays
   * active.
   */
  show(): Promise<BrowserContext> {
    // If the browser is already being opened, wait for the same promise. Otherwise both calls would load a
    // page in the same empty tab, and abort each other.
    return (this.showing ??= this.comeForward().finally(() => (this.showing = undefined)))
  }

  /**
   * Only for tests: returns the address of Chromium's debugging port. Chromium opens this port only if the
   * environment variable `QUORVIX_TEST_CONTROLS` is set.
   */
  async debuggingAddress(): Promise<string> {
    await this.show()
    const [port] = (await readFile(join(this.profile, 'DevToolsActivePort'), 'utf8')).split('\n')
    return `http://127.0.0.1:${port}`
  }

  async close(): Promise<void> {
    await (await this.running)?.close()
  }

  private async comeForward(): Promise<BrowserContext> {
    const tabs = await this.tabs()
    if (!tabs.length) await this.open(PRACTICE_SITE)
    else if (tabs.length === 1) await tabs[0]?.bringToFront()
    return this.context()
  }

  private async launch(): Promise<BrowserContext> {
    const { chromium } = await import('playwright')
    const testControls = process.env.QUORVIX_TEST_CONTROLS
    const isSeen = hasDisplay && (!testControls || testControls === 'seen')
    // Playwright controls Chromium through a pipe. When the engine ends, the pipe breaks and Chromium ends
    // too, even if the engine was killed.
    const context = await chromium.launchPersistentContext(this.profile, {
      executablePath: findChromium(),
      headless: !isSeen,
      // Chromium's own sandbox doesn't work for the root user, nor in most containers.
      chromiumSandbox: isSeen && process.getuid?.() !== 0,
      viewport: null,
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
      args: [
        '--window-size=1040,860',
        '--disable-quic',
        '--test-type',
        // After the engine was killed, Chromium would otherwise offer to restore the last session.
        '--hide-crash-restore-bubble',
        ...(testControls ? ['--remote-debugging-port=0'] : []),
      ],
    })
    context.once('close', () => (this.running = undefined))
    await context.route(`${PRACTICE_SITE}**`, (route) =>
      route.fulfill(getPracticeFile(route.request().url())),
    )
    return context
  }
}
