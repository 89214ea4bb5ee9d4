import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { Rectangle } from 'electron'
import { chromium, type BrowserContext, type Frame, type Page } from 'playwright'
import { findChromium } from '../host/find-chromium.mjs'
import { addedSwitches, isHeadless, commandLineSwitches } from './switches'

const BLANK = 'about:blank'

/**
 * Name of a global function that exists in every page. Scripts of the page call it to send messages to the
 * application.
 */
export const CALL_FUNCTION_NAME = 'desktopCall'

type CallHandler = (frame: Frame, ...args: unknown[]) => unknown

const handlers = new WeakMap<Page, CallHandler>()

const crashedPages = new WeakSet<Page>()

let context: BrowserContext | undefined
let firstPage: Page | undefined
let lastPageNumber = 0

export function getBrowserContext(): BrowserContext {
  if (!context) throw new Error('Chromium runs only once the application is ready.')
  return context
}

/** Returns the folder in which Chromium stores data such as cookies and the cache. */
export const getProfileFolder = (userDataFolder: string): string => join(userDataFolder, 'chromium/Default')

/** Turns off Chromium's offer to save passwords, because a desktop application doesn't show such an offer. */
function preparePreferences(profile: string): void {
  const preferences = join(profile, 'Preferences')
  if (existsSync(preferences)) return
  mkdirSync(profile, { recursive: true })
  writeFileSync(preferences, JSON.stringify({ credentials_enable_service: false }))
}

export async function launchChromium(userDataFolder: string, hasGpu: boolean): Promise<void> {
  const port = commandLineSwitches['remote-debugging-port']
  const profile = getProfileFolder(userDataFolder)
  preparePreferences(profile)
  context = await chromium.launchPersistentContext(dirname(profile), {
    executablePath: findChromium(),
    headless: isHeadless,
    // Chromium's own sandbox protects the system from web pages. It works neither for the user root nor in
    // most containers, so it's switched off there.
    chromiumSandbox: !isHeadless && process.getuid?.() !== 0,
    viewport: null,
    // Use the light or dark colour scheme of the system. By default, Playwright would always use the light
    // one.
    colorScheme: null,
    // Playwright must not close Chromium when this process gets a signal: the application handles signals
    // itself.
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
    ignoreDefaultArgs: ['--enable-automation', '--hide-scrollbars', BLANK],
    args: [
      // Makes Chromium display its windows without tabs and an address bar.
      '--app=data:text/html,<title>Quorvix</title><body bgcolor=%23141414>',
      '--disable-quic',
      // Hide Chromium's warning about unsupported command-line switches.
      '--test-type',
      '--screen-info={1920x1080}',
      ...addedSwitches,
      ...(hasGpu ? [] : ['--disable-gpu']),
      ...(port ? [`--remote-debugging-port=${port}`] : []),
    ],
  })
  // Register one function for all pages, because functions that are registered separately for two pages at
  // the same time would interfere with each other.
  await context.exposeBinding(CALL_FUNCTION_NAME, ({ page, frame }, ...args: unknown[]) =>
    handlers.get(page)?.(frame, ...args),
  )
  firstPage = context.pages()[0]
  firstPage?.once('crash', (page) => crashedPages.add(page))
  context.on('page', (page) => {
    page.once('crash', () => crashedPages.add(page))
    // Close every window that a page has opened by itself, for example with `window.open`.
    if (!isApplicationWindow(page.url())) void page.close()
  })
}

/**
 * Whether the window with this address was opened by the application (with `openPage`), and not by a script
 * of a page.
 */
export function isApplicationWindow(address: string): boolean {
  return address.startsWith(`${BLANK}#`)
}

export function setPageMessageHandler(page: Page, handler: CallHandler): void {
  handlers.set(page, handler)
}

/**
 * Closes Chromium properly, so that it saves the data of its pages. If Chromium were killed, the latest
 * changes would be lost.
 */
export async function closeChromium(): Promise<void> {
  await context?.close()
}

/**
 * Returns the empty page that Chromium opens when it starts, so that the first window can use it. Later calls
 * return undefined, and each further window needs a new page.
 */
export function takeUnusedStartPage(): Page | undefined {
  const page = firstPage
  firstPage = undefined
  return page
}

/**
 * Loads an address and deletes the history of the page. Otherwise, the user could go back to the previous
 * address.
 */
export async function loadWithoutHistory(page: Page, address: string): Promise<void> {
  const cdp = await page.context().newCDPSession(page)
  try {
    await page.goto(address, { timeout: 0 })
  } finally {
    // Ignore errors, which occur if the page was closed while it was loading.
    await cdp.send('Page.resetNavigationHistory').catch(() => {})
    await cdp.detach().catch(() => {})
  }
}

/** Opens a new window with an empty page. */
export async function openPage({ x, y, width, height }: Rectangle): Promise<Page> {
  const opener = getBrowserContext()
    .pages()
    .find((page) => !crashedPages.has(page))
  if (!opener) throw new Error('Chromium has no window left to open another from.')
  const address = `${BLANK}#${++lastPageNumber}`
  const features = `popup,noopener,left=${x},top=${y},width=${width},height=${height}`
  const [page] = await Promise.all([
    getBrowserContext().waitForEvent('page', (opened) => opened.url() === address),
    opener.evaluate((args) => void window.open(args.address, '', args.features), { address, features }),
  ])
  return page
}
