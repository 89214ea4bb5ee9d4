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

const pluginsPath = '/scheduler/browser/plugins'

/**
 * Options for requests that install browser plug-ins. They have no time limit, because the engine may have to
 * download a plug-in and restart the browser. The calling code shows failures to the user.
 */
const installOptions = { ...quiet, ...noTimeout }

export const getSupportedBrowsers = async () =>
  (await get<{ browsers?: string[] } | null>(`${pluginsPath}/get_support`, null, quiet))?.browsers ?? []
export const checkBrowserPluginStatus = async (browsers: BrowserType[]) =>
  (await post<PluginStatuses | null>(`${pluginsPath}/check_status`, { browsers }, quiet)) ?? {}
export const installBrowserPlugin = ({ type, action }: { type: BrowserType; action?: string }) =>
  post(`${pluginsPath}/install`, { op: action, browser: type }, installOptions)
export const checkBrowserRunning = async ({ type }: { type: BrowserType }) =>
  (await post<{ running: boolean }>(`${pluginsPath}/check_running`, { browser: type }, quiet)).running
export const installAllPluginUpdates = () => post(`${pluginsPath}/install_all_updates`, {}, installOptions)
