import type { ConsoleMessage, Page } from 'playwright'
import { clientOf } from '../sandbox/engine/client-of.ts'
import { demoAccount } from '../sandbox/engine/samples/demo-account.ts'
import { installClient } from './installed-client.ts'
import { waitUntil } from './wait-until.ts'

interface SignInOptions {
  account?: { phone: string; password: string }
  /** By its name; the account's first one otherwise. */
  workspace?: string
  language?: 'en-US' | 'zh-CN'
  theme?: 'light' | 'dark'
}

/**
 * Stories run side by side: the port of an engine that one has ended must not go to another's. Two of them can have
 * the same pool id, when the group before them ends.
 */
const FIRST_PORT = 14_000 + 20 * Number(process.env.VITEST_WORKER_ID ?? 0)

type Service = ReturnType<typeof clientOf>

/** Opens a session as the sign-in form does; answers the id of the workspace entered. */
async function openSession(service: Service, { account = demoAccount, workspace }: SignInOptions) {
  const credentials = { ...account, loginType: 'PASSWORD' }
  const tempToken = await service.post<string>('/api/rpa-auth/pre-authenticate', credentials)
  const all = await service.get<{ id: string; name: string }[]>('/api/rpa-auth/tenant/list', { tempToken })
  const tenantId = all.find(({ name }) => !workspace || name === workspace)?.id
  if (!tenantId) throw new Error(`${account.phone} has no workspace "${workspace}".`)
  await service.postQuery('/api/rpa-auth/login', { tempToken, tenantId })
  return tenantId
}

/** A fresh machine has no settings file, and the browser logs that answer as an error. */
function isFault(line: ConsoleMessage): boolean {
  const isMissingFile = line.text().includes('404') && line.location().url.endsWith('/scheduler/file/read')
  return line.type() === 'error' && !isMissingFile
}

async function untilMainPage(page: Page): Promise<void> {
  await page.waitForURL(/index\.html#\/\w+\/\w+/)
  await page.locator('.tenant-item').first().waitFor()
}

/** The built client on its first screen after the sign-in, with the sandbox's test controls on. */
export async function startSignedInClient(options: SignInOptions = {}) {
  const { language = 'en-US', theme = 'light' } = options
  const installed = installClient('remote_addr: http://localhost/\n')
  const errors: string[] = []

  async function start() {
    void installed.run({
      LANGUAGE: language.replace('-', '_'),
      QUORVIX_TEST_CONTROLS: '1',
      QUORVIX_FIRST_PORT: String(FIRST_PORT),
    })
    const pages = await installed.openPages()
    const page = await waitUntil('the main page', () => pages().find((one) => one.url().includes('.html')))
    page.context().on('weberror', (event) => errors.push(event.error().stack ?? event.error().message))
    page
      .context()
      .on('console', (line) => isFault(line) && errors.push(`${line.text()} ${line.location().url}`))
    await page.setViewportSize({ width: 1280, height: 750 })
    // The port of an earlier run is stored too: it counts once this run's engine has reported.
    const reported = () => sessionStorage.getItem('launch') && localStorage.getItem('route_port')
    // The page may be on its way to the next one.
    const port = await waitUntil('the engine', () => page.evaluate(reported).catch(() => null))
    return { page, pages, service: clientOf(Number(port)) }
  }

  async function signIn(who: SignInOptions = {}): Promise<void> {
    const { page, service } = client
    const bootPage = new URL('/boot.html', page.url()).href
    const stored = { tenantId: await openSession(service, who), i18nextLng: language, color_mode: theme }
    await page.evaluate((entries) => Object.assign(localStorage, entries) && undefined, stored)
    await page.goto(bootPage, { waitUntil: 'commit' })
    await untilMainPage(page)
  }

  async function giveUp(error: unknown): Promise<never> {
    await installed.remove()
    throw error
  }

  const client = {
    ...(await start().catch(giveUp)),
    installed,
    /** What the pages have thrown or logged as an error, over all starts. */
    errors,
    /** Goes over to another account or workspace. */
    signIn,
    /** Waits for the open window of a page such as `logwin`. */
    subWindow: (name: string): Promise<Page> =>
      waitUntil(`the window ${name}`, () =>
        client.pages().find((one) => one.url().includes(`/${name}.html`)),
      ),
    /**
     * The session ends, and the page meets that with its next request. It does both by itself: a step from here could
     * find it already leaving, led off by a request that was still on its way.
     */
    async endSession(): Promise<void> {
      const { page, service } = client
      await page.getByRole('button', { name: 'Notifications' }).evaluate((button, logout) => {
        const click = new MouseEvent('click', { bubbles: true })
        void fetch(logout, { method: 'POST' }).then(() => button.dispatchEvent(click))
      }, service.url('/api/rpa-auth/logout'))
      await waitUntil(
        'the end of the session',
        async () => !(await service.get('/api/rpa-auth/login-status')),
      )
    },
    /** Ends once a screen shows: until then the router would not hear of another address. */
    async reload(): Promise<void> {
      await client.page.reload()
      await untilMainPage(client.page)
    },
    /** Ends the client and starts it again; `page`, `pages` and `service` are new ones then. */
    async restart(signal?: NodeJS.Signals): Promise<void> {
      await installed.stop(signal)
      Object.assign(client, await start())
      await untilMainPage(client.page)
    },
    remove: installed.remove,
  }

  await signIn(options).catch(giveUp)
  return client
}

export type SignedInClient = Awaited<ReturnType<typeof startSignedInClient>>
