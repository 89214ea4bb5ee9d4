import '@/foundation/page/event-times'
import '@/foundation/page/key-guard'
import { i18next_default, setUpLanguages } from '@/foundation/i18n/i18n'
import { windowManager } from '@/foundation/platform/platform'
import { enableTabNavigation } from '@/ui/ant-design-fixes/tab-navigation'
import '@/ui/styles.css'
import { useColorTheme } from '@/ui/theme/color-theme'
import { createApp } from 'vue'
import LogWindow from './LogWindow.vue'

// Don't use `mountPage`, which loads many UI components. This window opens with every run, and must appear at
// once.
useColorTheme()
await setUpLanguages()
createApp(LogWindow, { query: new URLSearchParams(location.search) })
  .use(i18next_default)
  .mount('#app')
enableTabNavigation()
void windowManager.setWindowAlwaysOnTop(true)
