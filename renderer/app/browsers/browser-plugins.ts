import chrome from './browser-icons/chrome.svg'
import edge from './browser-icons/edge.svg'
import firefox from './browser-icons/firefox.svg'
import qihoo360 from './browser-icons/360.svg'
import qihoo360x from './browser-icons/360x.svg'
import { BrowserType, checkBrowserPluginStatus, getSupportedBrowsers } from '@/api/engine/browser-plugins'
import type { TextKey } from '@/foundation/i18n/i18n'

/** A browser that robots can drive, and the state of the extension that they need in it. */
export interface BrowserPluginItem {
  type: BrowserType
  icon: string
  title: TextKey
  description: TextKey
  /** Pictures of what is left to do in the browser after an installation. */
  oparateStepImgs?: string[]
  isInstall: boolean
  isNewest: boolean
  installVersion: string
  /** Known once the engine has answered. */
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

/** The entries with the state that the engine reports for them now. */
export async function withPluginStatus(items: BrowserPluginItem[]): Promise<BrowserPluginItem[]> {
  if (items.length === 0) return items
  const statuses = await checkBrowserPluginStatus(items.map(({ type }) => type))
  return items.map((item) => {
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

/** The browsers that the engine supports on this machine, in the catalogue's order. */
export async function loadBrowserPlugins(): Promise<BrowserPluginItem[]> {
  const supported = await getSupportedBrowsers()
  return withPluginStatus(BROWSER_PLUGINS.filter(({ type }) => supported.includes(type)))
}
