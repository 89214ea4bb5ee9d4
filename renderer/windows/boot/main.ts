import { h } from 'vue'
import { sendLanguageToMainProcess } from '@/app/send-language-to-main-process'
import '@/foundation/page/key-guard'
import { protectUnsavedWorkOnQuit } from '@/foundation/page/exits'
import { utilsManager } from '@/foundation/platform/platform'
import { mountPage } from '@/ui/frame/mount-page'
import BootPage from './BootPage.vue'

// Load the configuration before the page, because the sign-in form depends on it.
const config = await utilsManager.getAppConfig()
await mountPage(() => h(BootPage, { config }))
sendLanguageToMainProcess()
protectUnsavedWorkOnQuit()
