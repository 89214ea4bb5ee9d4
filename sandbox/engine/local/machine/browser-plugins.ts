/*
 * Answers the requests about browser plug-ins without ever installing one. The status is the same
 * for all browsers, and both requests to install share one handler that always fails.
 */
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Handler } from '../../http/service'
import { showMessageToUser } from '../../http/show-message-to-user'
import type { LocalRequestGroup } from '../local-request-group'

const BROWSERS = ['chrome', 'microsoft_edge', 'firefox', '360']
/**
 * All entries of a status response refer to this one object, so no handler may change it.
 */
const MISSING = { installed: false, latest: false, installed_version: '', browser_installed: false }
const NO_PLUGINS = t(
  '沙箱无法安装浏览器插件，需要真实引擎。网页自动化使用沙箱自带的浏览器窗口，无需插件',
  'Installing browser plug-ins takes the real engine. Web pages open in the sandbox’s own browser, which needs none',
)

export const browserPluginRequests: LocalRequestGroup = ({ get, post }, engine) => {
  const refuse: Handler = (_, request) => {
    // The client only displays that the installation has failed, but not why. So show the reason as a
    // separate message.
    showMessageToUser(engine, request, NO_PLUGINS)
    // Ends the request with an error, so the message has to be sent before this.
    throw new Failure(NO_PLUGINS)
  }
  get('/scheduler/browser/plugins/get_support', () => ({ browsers: BROWSERS }))
  // The keys come from the request, not from `BROWSERS`: for `['chrome']` the response has the
  // single key `chrome`.
  post('/scheduler/browser/plugins/check_status', (args) =>
    Object.fromEntries(args.textList('browsers').map((type) => [type, MISSING])),
  )
  post('/scheduler/browser/plugins/check_running', () => ({ running: false }))
  post('/scheduler/browser/plugins/install', refuse)
  post('/scheduler/browser/plugins/install_all_updates', refuse)
}
