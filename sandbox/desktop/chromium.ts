import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { Rectangle } from 'electron'
import { chromium, type BrowserContext, type Frame, type Page } from 'playwright'
import { findChromium } from '../host/find-chromium.mjs'
import { addedSwitches, isHeadless, switches } from './switches'

const BLANK = 'about:blank'

/** The function by which pages call the application. */
export const CALL = 'desktopCall'

type Receiver = (frame: Frame, ...args: unknown[]) => unknown

const receivers = new WeakMap<Page, Receiver>()

const crashed = new WeakSet<Page>()

let context: BrowserContext | undefined
let firstPage: Page | undefined
let lastPage = 0

export function browser(): BrowserContext {
  if (!context) throw new Error('Chromium runs only once the application is ready.')
  return context
}

/** Where Chromium keeps what its pages store and fetch. */
export const profileIn = (userData: string) => join(userData, 'chromium/Default')

/** A browser offers to keep passwords; an application's windows don't. */
function preparePreferences(profile: string): void {
  const preferences = join(profile, 'Preferences')
  if (existsSync(preferences)) return
  mkdirSync(profile, { recursive: true })
  writeFileSync(preferences, JSON.stringify({ credentials_enable_service: false }))
}

export async function launchChromium(userData: string, withGpu: boolean): Promise<void> {
  const port = switches['remote-debugging-port']
  const profile = profileIn(userData)
  preparePreferences(profile)
  context = await chromium.launchPersistentContext(dirname(profile), {
    executablePath: findChromium(),
    headless: isHeadless,
    // Chromium's own sandbox does not work for root, nor in most containers.
    chromiumSandbox: !isHeadless && process.getuid?.() !== 0,
    viewport: null,
    // Pages see the system's own choice of light or dark.
    colorScheme: null,
    // The application decides what a signal means.
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
    ignoreDefaultArgs: ['--enable-automation', BLANK],
    args: [
      // A window without the browser's own furniture.
      '--app=data:text/html,<title>Quorvix</title><body bgcolor=%23141414>',
      '--disable-quic',
      // No notice about switches that users didn't choose.
      '--test-type',
      '--screen-info={1920x1080}',
      ...addedSwitches,
      ...(withGpu ? [] : ['--disable-gpu']),
      ...(port ? [`--remote-debugging-port=${port}`] : []),
    ],
  })
  // One for all pages: two that are exposed at the same time get into each other's way.
  await context.exposeBinding(CALL, ({ page, frame }, ...args: unknown[]) =>
    receivers.get(page)?.(frame, ...args),
  )
  firstPage = context.pages()[0]
  firstPage?.once('crash', (page) => crashed.add(page))
  context.on('page', (page) => {
    page.once('crash', () => crashed.add(page))
    // Pages open no windows by themselves.
    if (!isOwnWindow(page.url())) void page.close()
  })
}

/** Whether a window was opened by the application, not by the page that it is opened from. */
export function isOwnWindow(address: string): boolean {
  return address.startsWith(`${BLANK}#`)
}

export function receiveCalls(page: Page, receiver: Receiver): void {
  receivers.set(page, receiver)
}

/** Lets Chromium write what its pages have stored; it would lose the latest of it if it were killed. */
export async function closeChromium(): Promise<void> {
  await context?.close()
}

/** The empty page that Chromium starts with, for the first window. */
export function takeFirstPage(): Page | undefined {
  const page = firstPage
  firstPage = undefined
  return page
}

/** Loads an address in place of what the page shows: neither a key nor the mouse leads back to that. */
export async function replacePage(page: Page, address: string): Promise<void> {
  const cdp = await page.context().newCDPSession(page)
  try {
    await page.goto(address, { timeout: 0 })
  } finally {
    // The page may be closed by now.
    await cdp.send('Page.resetNavigationHistory').catch(() => {})
    await cdp.detach().catch(() => {})
  }
}

/** An empty page in a window of its own. */
export async function openPage({ x, y, width, height }: Rectangle): Promise<Page> {
  const opener = browser()
    .pages()
    .find((page) => !crashed.has(page))
  if (!opener) throw new Error('Chromium has no window left to open another from.')
  const address = `${BLANK}#${++lastPage}`
  const features = `popup,noopener,left=${x},top=${y},width=${width},height=${height}`
  const [page] = await Promise.all([
    browser().waitForEvent('page', (opened) => opened.url() === address),
    opener.evaluate((args) => void window.open(args.address, '', args.features), { address, features }),
  ])
  return page
}
