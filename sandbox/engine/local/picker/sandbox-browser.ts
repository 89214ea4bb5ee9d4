import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { BrowserContext, Page } from 'playwright'
import { hasDisplay } from '../../../host/display'
import { findChromium } from '../../../host/find-chromium.mjs'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { PRACTICE_SITE, practiceResource } from './practice-site'

const BLANK = 'about:blank'

export const withoutQuery = (address: string) => address.replace(/[?#].*/s, '')

/** The first line of a browser's error says what happened; the rest is its log. */
export const firstLineOf = (error: unknown) =>
  (error instanceof Error ? error.message : String(error))
    .replace(/^\w+\.\w+: /, '')
    .split('\n', 1)
    .join()

/** The browser in which users pick and robots work. It starts at its first use, and ends with this process. */
export class SandboxBrowser {
  private readonly profile: string
  private running?: Promise<BrowserContext>
  private showing?: Promise<BrowserContext>

  constructor(workFolder: string) {
    this.profile = join(workFolder, 'sandbox-browser')
  }

  async context(): Promise<BrowserContext> {
    // With its last window Chromium begins to end, and opens no other.
    const running = await this.running
    if (running?.pages().length === 0) await running.close()
    return (this.running ??= this.launch().catch((error: unknown) => {
      this.running = undefined
      const reason = firstLineOf(error)
      throw new Failure(t(`沙箱浏览器无法启动：${reason}`, `The sandbox's browser cannot start: ${reason}`))
    }))
  }

  /** The newest first; none while the browser doesn't run. */
  async tabs(): Promise<Page[]> {
    const pages = (await this.running)?.pages() ?? []
    return pages.filter((page) => page.url() !== BLANK).reverse()
  }

  /** A search or a place on the page may have changed the end of the address. */
  async tabAt(address: string): Promise<Page | undefined> {
    const tabs = await this.tabs()
    return (
      tabs.find((tab) => tab.url() === address) ??
      tabs.find((tab) => withoutQuery(tab.url()) === withoutQuery(address))
    )
  }

  async open(address: string, tab?: Page): Promise<Page> {
    const context = await this.context()
    const page = tab ?? context.pages().find((one) => one.url() === BLANK) ?? (await context.newPage())
    try {
      await page.goto(address)
    } catch (error) {
      const reason = firstLineOf(error)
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

  /** For the user to point at. A window with several tabs keeps the one that the user has chosen. */
  show(): Promise<BrowserContext> {
    // Two at once would both load the blank tab, and abort each other.
    return (this.showing ??= this.comeForward().finally(() => (this.showing = undefined)))
  }

  /** There is one under the test controls only. */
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
    // Chromium is driven through a pipe, and ends when that breaks: also if this process is killed.
    const context = await chromium.launchPersistentContext(this.profile, {
      executablePath: findChromium(),
      headless: !isSeen,
      // Chromium's own sandbox does not work for root, nor in most containers.
      chromiumSandbox: isSeen && process.getuid?.() !== 0,
      viewport: null,
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
      args: [
        '--window-size=1040,860',
        '--disable-quic',
        '--test-type',
        // The profile outlives a killed engine.
        '--hide-crash-restore-bubble',
        ...(testControls ? ['--remote-debugging-port=0'] : []),
      ],
    })
    context.once('close', () => (this.running = undefined))
    await context.route(`${PRACTICE_SITE}**`, (route) =>
      route.fulfill(practiceResource(route.request().url())),
    )
    return context
  }
}
