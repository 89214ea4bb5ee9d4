import chrome from './browser-icons/chrome.svg'
import edge from './browser-icons/edge.svg'
import firefox from './browser-icons/firefox.svg'
import qihoo360 from './browser-icons/360.svg'
import qihoo360x from './browser-icons/360x.svg'
import { BrowserType, checkBrowserPluginStatus, getSupportedBrowsers } from '@/api/engine/browser-plugins'
import type { TextKey } from '@/foundation/i18n/i18n'

/** A browser that robots can control, with the state of the browser extension that robots need. */
export interface BrowserPluginItem {
  type: BrowserType
  icon: string
  title: TextKey
  description: TextKey
  /** Pictures of the steps that the user has to perform in the browser after the extension was installed. */
  oparateStepImgs?: string[]
  isInstall: boolean
  isNewest: boolean
  installVersion: string
  /** Whether the browser itself is installed. Undefined until the engine has reported the status. */
  browserInstalled?: boolean
  loading: boolean
}

type CatalogueEntry = Pick<BrowserPluginItem, 'type' | 'icon' | 'title' | 'description' | 'oparateStepImgs'>

const catalogue: CatalogueEntry[] = [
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

const BROWSER_PLUGINS: readonly BrowserPluginItem[] = catalogue.map((entry) => ({
  ...entry,
  isInstall: false,
  isNewest: true,
  installVersion: '',
  loading: false,
}))

/** Asks the engine for the status of the browser extensions, and returns the browsers with this status. */
export async function addPluginStatusToBrowsers(browsers: BrowserPluginItem[]): Promise<BrowserPluginItem[]> {
  if (browsers.length === 0) return browsers
  const statuses = await checkBrowserPluginStatus(browsers.map(({ type }) => type))
  return browsers.map((item) => {
    const status = statuses[item.type]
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

/** Returns the browsers that the engine supports on this computer, in the order of the catalogue. */
export async function loadBrowserPlugins(): Promise<BrowserPluginItem[]> {
  const supported = await getSupportedBrowsers()
  return addPluginStatusToBrowsers(BROWSER_PLUGINS.filter(({ type }) => supported.includes(type)))
}
