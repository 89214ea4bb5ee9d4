/// <reference types="vite/client" />
import { createApp, h } from 'vue'
import { loadBrowserPlugins } from '../renderer/foundation/browser-plugins'
import { message } from '../renderer/foundation/feedback'
import { http_default } from '../renderer/foundation/http'
import { i18next_default, setUpLanguages, t } from '../renderer/foundation/i18n'
import * as resource from '../renderer/foundation/resource'
import { SocketClient } from '../renderer/foundation/socket'
import { sseClient } from '../renderer/foundation/sse'

/** What `services.test.ts` uses in the page. */
const foundation = {
  http: http_default,
  resource,
  loadBrowserPlugins,
  SocketClient,
  sseClient,
  i18next: i18next_default,
  clearToasts: () => message.destroy(),
}

declare global {
  interface Window {
    foundation: typeof foundation
  }
}

await setUpLanguages()
createApp({ render: () => h('h1', t('updater.ok')) })
  .use(i18next_default)
  .mount('#app')
window.foundation = foundation
