import { workOwner } from '@/account/work-owner'
import { sendLanguageToMainProcess } from '@/app/send-language-to-main-process'
import '@/foundation/page/key-guard'
import { setUnsavedWorkOwner } from '@/foundation/page/stored-unsaved-work'
import { setRouter } from '@/foundation/page/navigation'
import { mountPage } from '@/ui/frame/mount-page'
import App from './App.vue'
import { router_default } from './router'
import { startMainPage, runAfterPageLoad } from './start-up'

setRouter(router_default)
setUnsavedWorkOwner(workOwner)
await mountPage(App, router_default)
sendLanguageToMainProcess()
runAfterPageLoad(startMainPage)
