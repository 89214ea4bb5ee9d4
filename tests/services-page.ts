/// <reference types="vite/client" />
import { createApp, h } from 'vue'
import { loadBrowserPlugins } from '../renderer/app/browsers/browser-plugins'
import { message } from '../renderer/foundation/page/feedback'
import { http_default } from '../renderer/foundation/transport/http'
import { i18next_default, setUpLanguages, t } from '../renderer/foundation/i18n/i18n'
import * as processes from '../renderer/api/console/processes'
import * as uploads from '../renderer/api/console/uploads'
import * as dataTable from '../renderer/api/engine/data-table'
import * as executor from '../renderer/api/engine/executor'
import * as files from '../renderer/api/engine/files'
import { SocketClient } from '../renderer/foundation/transport/socket'
import { sseClient } from '../renderer/foundation/transport/sse'

/** The functions and objects of the client that `services.test.ts` calls in this page. */
const foundation = {
  http: http_default,
  resource: { ...processes, ...uploads, ...dataTable, ...executor, ...files },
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
