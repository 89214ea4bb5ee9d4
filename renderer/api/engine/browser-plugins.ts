import { get, noTimeout, post, quiet } from '../request'

export const BrowserType = {
  CHROME: 'chrome',
  EDGE: 'microsoft_edge',
  FIREFOX: 'firefox',
  '360SE': '360',
  '360X': '360x',
} as const
export type BrowserType = (typeof BrowserType)[keyof typeof BrowserType]

interface PluginStatus {
  installed: boolean
  latest: boolean
  installed_version: string
  browser_installed: boolean
}

type PluginStatuses = Partial<Record<BrowserType, PluginStatus>>

const plugins = '/scheduler/browser/plugins'

/** The engine may have to fetch a plug-in, and to close and open its browser: it tells how that ends. */
const installation = { ...quiet, ...noTimeout }

export const getSupportedBrowsers = async () =>
  (await get<{ browsers?: string[] } | null>(`${plugins}/get_support`, null, quiet))?.browsers ?? []
export const checkBrowserPluginStatus = async (browsers: BrowserType[]) =>
  (await post<PluginStatuses | null>(`${plugins}/check_status`, { browsers }, quiet)) ?? {}
export const installBrowserPlugin = ({ type, action }: { type: BrowserType; action?: string }) =>
  post(`${plugins}/install`, { op: action, browser: type }, installation)
export const checkBrowserRunning = async ({ type }: { type: BrowserType }) =>
  (await post<{ running: boolean }>(`${plugins}/check_running`, { browser: type }, quiet)).running
export const installAllPluginUpdates = () => post(`${plugins}/install_all_updates`, {}, installation)
