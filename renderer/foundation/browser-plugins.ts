/*
 * Lists the browsers that the extension is offered for, and asks the engine over HTTP about their
 * state. loadBrowserPlugins narrows the catalogue to the browsers that the engine names, gives
 * each entry a provisional state and hands the entries to withPluginStatus, which merges the
 * engine's report into copies. The requests that install or update extensions leave existing
 * entries as they are, so a caller has to run withPluginStatus again to see their effect.
 */
import chrome from './browser-icons/chrome.svg'
import edge from './browser-icons/edge.svg'
import firefox from './browser-icons/firefox.svg'
import qihoo360 from './browser-icons/360.svg'
import qihoo360x from './browser-icons/360x.svg'
import { http_default } from './http'
import { t, type TextKey } from './i18n'

/**
 * The values, not the keys, are sent to the engine and compared with its answers: '360SE' travels
 * as '360'. If a value no longer matched the engine's name, loadBrowserPlugins would leave that
 * browser out.
 */
export const BrowserType = {
  CHROME: 'chrome',
  EDGE: 'microsoft_edge',
  FIREFOX: 'firefox',
  '360SE': '360',
  '360X': '360x',
} as const
export type BrowserType = (typeof BrowserType)[keyof typeof BrowserType]

interface CatalogueEntry {
  type: BrowserType
  icon: string
  title: TextKey
  description: TextKey
  /** Pictures of what is left to do in the browser after an installation. */
  oparateStepImgs?: string[]
}

/** A browser that robots can drive, and the state of the extension that they need in it. */
export interface BrowserPluginItem extends CatalogueEntry {
  isInstall: boolean
  isNewest: boolean
  installVersion: string
  /** Known once the engine has answered. */
  browserInstalled?: boolean
  /** One text for each of the pictures. */
  stepDescription?: string[]
  /**
   * Starts as false, and withPluginStatus carries it over. No request here sets it.
   */
  loading: boolean
}

export const BROWSER_PLUGINS: readonly CatalogueEntry[] = [
  {
    type: BrowserType.CHROME,
    icon: chrome,
    title: 'chrome',
    description: 'chromeDescription',
    oparateStepImgs: ['chrome1.jpg', 'chrome2.jpg'],
  },
  {
    type: BrowserType.EDGE,
    icon: edge,
    title: 'edge',
    description: 'edgeDescription',
    oparateStepImgs: ['edge1.jpg', 'edge2.jpg'],
  },
  { type: BrowserType.FIREFOX, icon: firefox, title: 'firefox', description: 'firefoxDescription' },
  { type: BrowserType['360SE'], icon: qihoo360, title: '360', description: '360Description' },
  { type: BrowserType['360X'], icon: qihoo360x, title: '360x', description: '360xDescription' },
]

interface PluginStatus {
  installed: boolean
  latest: boolean
  installed_version: string
  browser_installed: boolean
}

const quiet = { toast: false }
const post = <Data>(operation: string, body: object) =>
  http_default.post<Data>(`/scheduler/browser/plugins/${operation}`, body, quiet)

const getSupportedBrowsers = () =>
  http_default.get<{ browsers: string[] }>('/scheduler/browser/plugins/get_support', null, quiet)
/**
 * Partial, because the answer may lack a browser that was asked for. withPluginStatus relies on
 * this.
 */
const checkBrowserPluginStatus = (browsers: BrowserType[]) =>
  post<Partial<Record<BrowserType, PluginStatus>>>('check_status', { browsers })
export const installBrowserPlugin = ({ type, action }: { type: BrowserType; action?: string }) =>
  post('install', { op: action, browser: type })
export const checkBrowserRunning = async ({ type }: { type: BrowserType }) =>
  (await post<{ running: boolean }>('check_running', { browser: type })).data.running
export const installAllPluginUpdates = () => post('install_all_updates', {})

/** The entries with the state that the engine reports for them now. */
export async function withPluginStatus(items: BrowserPluginItem[]): Promise<BrowserPluginItem[]> {
  // Without entries there is nothing to ask, so no request is sent and the same array comes back.
  if (items.length === 0) return items
  const { data: statuses } = await checkBrowserPluginStatus(items.map(({ type }) => type))
  return items.map((item) => {
    const status = statuses[item.type]
    // A browser that the answer leaves out keeps its earlier state. For an entry fresh from
    // loadBrowserPlugins, browserInstalled then stays undefined, which means unknown rather than
    // false.
    if (!status) return item
    return {
      ...item,
      isInstall: status.installed,
      isNewest: status.latest,
      installVersion: status.installed_version,
      browserInstalled: status.browser_installed,
    }
  })
}

/** The browsers that the engine supports on this machine, in the catalogue's order. */
export async function loadBrowserPlugins(): Promise<BrowserPluginItem[]> {
  const { data: supported } = await getSupportedBrowsers()
  // Filtering the catalogue, not the engine's list, keeps the order and drops names that have no
  // entry here: the answer ['firefox', 'chrome'] gives Chrome first. Browsers without pictures get
  // no step texts, and the two texts match the two pictures of the others.
  const items = BROWSER_PLUGINS.filter(({ type }) => supported.browsers.includes(type)).map((entry) => ({
    ...entry,
    isInstall: false,
    isNewest: true,
    installVersion: '',
    stepDescription: entry.oparateStepImgs && [t('plugin.step1'), t('plugin.step2')],
    loading: false,
  }))
  return withPluginStatus(items)
}
