import { workOwner } from '@/account/work-owner'
import { shareLanguageWithShell } from '@/app/shell-language'
import '@/foundation/page/key-guard'
import { keepFor } from '@/foundation/page/kept-work'
import { navigateWith } from '@/foundation/page/navigation'
import { mountPage } from '@/ui/frame/mount-page'
import App from './App.vue'
import { router_default } from './router'
import { startUp, whenLoaded } from './start-up'

navigateWith(router_default)
keepFor(workOwner)
await mountPage(App, router_default)
shareLanguageWithShell()
whenLoaded(startUp)
