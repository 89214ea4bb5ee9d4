import '@/foundation/page/key-guard'
import { mountPage } from '@/ui/frame/mount-page'
import PickMenu from './PickMenu.vue'

document.body.style.background = 'transparent'
await mountPage(PickMenu)
