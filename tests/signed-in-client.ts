import type { ConsoleMessage, Page } from 'playwright'
import { clientOf } from '../sandbox/engine/client-of.ts'
import { demoAccount } from '../sandbox/engine/samples/demo-account.ts'
import { installClient } from './installed-client.ts'
import { waitUntil } from './wait-until.ts'

interface SignInOptions {
  account?: { phone: string; password: string }
  /** Name of the workspace to enter. The default is the account's first workspace. */
  workspace?: string
  language?: 'en-US' | 'zh-CN'
  theme?: 'light' | 'dark'
}

/**
 * The first port that the engine tries. Each test file has its own range of ports, because the files run at
 * the same time: if the engine of one file stops, the engine of another file must not take over its port.
 * `VITEST_POOL_ID` can't be used here, because two test files can have the same id.
 */
const FIRST_PORT = 14_000 + 20 * Number(process.env.VITEST_WORKER_ID ?? 0)

type Service = ReturnType<typeof clientOf>

/** Signs in with the same requests as the sign-in form. Returns the id of the user's workspace. */
async function openSession(service: Service, { account = demoAccount, workspace }: SignInOptions) {
  const credentials = { ...account, loginType: 'PASSWORD' }
  const tempToken = await service.post<string>('/api/rpa-auth/pre-authenticate', credentials)
  const all = await service.get<{ id: string; name: string }[]>('/api/rpa-auth/tenant/list', { tempToken })
  const tenantId = all.find(({ name }) => !workspace || name === workspace)?.id
  if (!tenantId) throw new Error(`${account.phone} has no workspace "${workspace}".`)
  await service.postQuery('/api/rpa-auth/login', { tempToken, tenantId })
  return tenantId
}

/**
 * Whether a console message reports an error. Ignores the 404 response for the settings file, because this
 * file doesn't exist after a new installation.
 */
function isError(line: ConsoleMessage): boolean {
  const isMissingFile = line.text().includes('404') && line.location().url.endsWith('/scheduler/file/read')
  return line.type() === 'error' && !isMissingFile
}

async function waitForMainPage(page: Page): Promise<void> {
  await page.waitForURL(/index\.html#\/\w+\/\w+/)
  await page.locator('.tenant-item').first().waitFor()
}

/**
 * Starts the built client, signs in, and waits for the first screen. The engine of the sandbox accepts
 * requests under `/test/`, with which tests control it.
 */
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
      .on('console', (line) => isError(line) && errors.push(`${line.text()} ${line.location().url}`))
    await page.setViewportSize({ width: 1280, height: 750 })
    // `route_port` may still contain the port of an earlier run. The page sets `launch` and the new port at
    // the same time, when the engine has started.
    const reported = () => sessionStorage.getItem('launch') && localStorage.getItem('route_port')
    // `evaluate` fails while the page is navigating. In this case, `waitUntil` tries again.
    const port = await waitUntil('the engine', () => page.evaluate(reported).catch(() => null))
    return { page, pages, service: clientOf(Number(port)) }
  }

  async function signIn(who: SignInOptions = {}): Promise<void> {
    const { page, service } = client
    const bootPage = new URL('/boot.html', page.url()).href
    const stored = { tenantId: await openSession(service, who), i18nextLng: language, color_mode: theme }
    await page.evaluate((entries) => Object.assign(localStorage, entries) && undefined, stored)
    await page.goto(bootPage, { waitUntil: 'commit' })
    await waitForMainPage(page)
  }

  async function removeAndThrow(error: unknown): Promise<never> {
    await installed.remove()
    throw error
  }

  const client = {
    ...(await start().catch(removeAndThrow)),
    installed,
    /** Errors that the client's pages have thrown or logged, including those before a restart. */
    errors,
    /** Signs in again, optionally with another account or in another workspace. */
    signIn,
    /** Waits until the sub-window with this name, such as `logwin`, is open, and returns its page. */
    subWindow: (name: string): Promise<Page> =>
      waitUntil(`the window ${name}`, () =>
        client.pages().find((one) => one.url().includes(`/${name}.html`)),
      ),
    /**
     * Ends the session, and clicks a button that sends a request, so that the page notices the end of the
     * session. Both steps run inside the page: if Playwright clicked, the sign-in page could already have
     * replaced the button.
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
    /**
     * Reloads the page and waits until a screen is displayed. The router would ignore a change of the URL
     * before that.
     */
    async reload(): Promise<void> {
      await client.page.reload()
      await waitForMainPage(client.page)
    },
    /** Stops the client and starts it again. Afterwards, `page`, `pages` and `service` have new values. */
    async restart(signal?: NodeJS.Signals): Promise<void> {
      await installed.stop(signal)
      Object.assign(client, await start())
      await waitForMainPage(client.page)
    },
    remove: installed.remove,
  }

  await signIn(options).catch(removeAndThrow)
  return client
}

export type SignedInClient = Awaited<ReturnType<typeof startSignedInClient>>
