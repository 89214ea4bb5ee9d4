import { i18next_default, setUpLanguages } from '@/foundation/i18n/i18n'
import '@/foundation/page/event-times'
import { reportUnhandledFailures } from '@/foundation/page/failures'
import { createPinia } from 'pinia'
import { createApp, h, type App, type Component, type Plugin } from 'vue'
import '../styles.css'
import '../theme/keyboard-focus'
import ConfigProvider from './ConfigProvider.vue'
import '../ant-design-fixes/ignore-second-click-on-remove'
import { enableTabNavigation } from '../ant-design-fixes/tab-navigation'

/**
 * Starts the page of a window: loads the translations, then displays the root component with the theme, the
 * dialogs and the error handling that all pages share.
 */
export async function mountPage(rootComponent: Component, ...plugins: Plugin[]): Promise<App> {
  await setUpLanguages()
  const app = createApp(() => h(ConfigProvider, () => h(rootComponent)))
  reportUnhandledFailures(app)
  app.use(createPinia()).use(i18next_default)
  for (const plugin of plugins) app.use(plugin)
  app.mount('#app')
  enableTabNavigation()
  return app
}
