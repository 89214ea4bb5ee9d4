/*
 * Answers requests about browsers and the extension in them, from a table with one row per browser
 * type. The status is not stored but derived from the row: an empty `pluginVersion` means no
 * extension, and any version other than the newest counts as outdated. Installing only rewrites
 * the row.
 */
import { Failure } from '../failure'
import type { RequestFamily } from '../service'
import type { Row, Table } from '../table'

/** The extension that the engine brings along. */
const NEWEST_VERSION = '5.2.0'

/** A browser of this machine, under its type, with the extension of the engine in it. */
export interface Browser {
  isInstalled: boolean
  isRunning: boolean
  /** Empty without the extension. */
  pluginVersion: string
}

/** One browser for each state that the pages tell apart. */
export function addSampleBrowsers(browsers: Table<Browser>): void {
  browsers.put({ id: 'chrome', isInstalled: true, isRunning: false, pluginVersion: '5.1.0' })
  // Running and without the extension, so a plain install is refused here until the browser is
  // closed.
  browsers.put({ id: 'microsoft_edge', isInstalled: true, isRunning: true, pluginVersion: '' })
  browsers.put({ id: 'firefox', isInstalled: true, isRunning: false, pluginVersion: NEWEST_VERSION })
  browsers.put({ id: '360', isInstalled: false, isRunning: false, pluginVersion: '' })
}

/**
 * With the sample Chrome at 5.1.0, `installed` is true and `latest` is false; with an empty
 * version, both are false.
 */
function statusOf({ isInstalled, pluginVersion }: Row<Browser>) {
  return {
    installed: pluginVersion !== '',
    latest: pluginVersion === NEWEST_VERSION,
    installed_version: pluginVersion,
    browser_installed: isInstalled,
  }
}

export const browserPluginRequests: RequestFamily = ({ get, post }, { state: { browsers } }) => {
  get('/scheduler/browser/plugins/get_support', () => ({ browsers: browsers.all().map(({ id }) => id) }))
  post('/scheduler/browser/plugins/check_status', (args) => {
    const types = args.list('browsers')
    // Types without a row are left out of the answer instead of causing an error.
    const asked = browsers.where(({ id }) => types.includes(id))
    return Object.fromEntries(asked.map((browser) => [browser.id, statusOf(browser)]))
  })
  post('/scheduler/browser/plugins/check_running', (args) => ({
    running: browsers.get(args.text('browser')).isRunning,
  }))
  post('/scheduler/browser/plugins/install', (args) => {
    const browser = browsers.get(args.text('browser'))
    if (!browser.isInstalled) {
      throw new Failure({ 'zh-CN': '未找到该浏览器', 'en-US': 'This browser is not installed' })
    }
    // The kill variant of the request counts the browser as closed, and the row below then keeps
    // `isRunning: false`.
    const isRunning = browser.isRunning && args.text('op') !== 'brower_install_killBrower'
    if (isRunning) throw new Failure({ 'zh-CN': '请先关闭浏览器', 'en-US': 'Please close the browser first' })
    browsers.put({ ...browser, isRunning, pluginVersion: NEWEST_VERSION })
  })
  post('/scheduler/browser/plugins/install_all_updates', () => {
    for (const { id, pluginVersion } of browsers.all()) {
      // Updates never add the extension: of the samples, Chrome goes from 5.1.0 to 5.2.0, while
      // Edge and 360 stay empty.
      if (pluginVersion) browsers.change(id, { pluginVersion: NEWEST_VERSION })
    }
  })
}
