import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Row } from '../../base/table'
import { type Browser, NEWEST_VERSION } from '../../state/rows/browser'
import type { LocalFamily } from '../family'

function statusOf({ isInstalled, pluginVersion }: Row<Browser>) {
  return {
    installed: pluginVersion !== '',
    latest: pluginVersion === NEWEST_VERSION,
    installed_version: pluginVersion,
    browser_installed: isInstalled,
  }
}

export const browserPluginRequests: LocalFamily = ({ get, post }, { state: { browsers } }) => {
  get('/scheduler/browser/plugins/get_support', () => ({ browsers: browsers.all().map(({ id }) => id) }))
  post('/scheduler/browser/plugins/check_status', (args) => {
    const types = args.list('browsers')
    const asked = browsers.where(({ id }) => types.includes(id))
    return Object.fromEntries(asked.map((browser) => [browser.id, statusOf(browser)]))
  })
  post('/scheduler/browser/plugins/check_running', (args) => ({
    running: browsers.get(args.text('browser')).isRunning,
  }))
  post('/scheduler/browser/plugins/install', (args) => {
    const browser = browsers.get(args.text('browser'))
    if (!browser.isInstalled) {
      throw new Failure(t('未找到该浏览器', 'This browser is not installed'))
    }
    const isRunning = browser.isRunning && args.text('op') !== 'brower_install_killBrower'
    if (isRunning) throw new Failure(t('请先关闭浏览器', 'Please close the browser first'))
    browsers.put({ ...browser, isRunning, pluginVersion: NEWEST_VERSION })
  })
  post('/scheduler/browser/plugins/install_all_updates', () => {
    for (const { id, pluginVersion } of browsers.all()) {
      if (pluginVersion) browsers.change(id, { pluginVersion: NEWEST_VERSION })
    }
  })
}
