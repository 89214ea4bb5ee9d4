import { workOwner } from '@/account/work-owner'
import { sendLanguageToShell } from '@/app/shell-language'
import '@/foundation/page/key-guard'
import { setWorkOwner } from '@/foundation/page/kept-work'
import { setRouter } from '@/foundation/page/navigation'
import { mountPage } from '@/ui/frame/mount-page'
import App from './App.vue'
import { router_default } from './router'
import { startMainPage, runAfterPageLoad } from './start-up'

setRouter(router_default)
setWorkOwner(workOwner)
await mountPage(App, router_default)
sendLanguageToShell()
runAfterPageLoad(startMainPage)
