/*
 * Mounts the pick menu as the content of its window.
 */
import '@/foundation/page/key-guard'
import { mountPage } from '@/ui/frame/mount-page'
import PickMenu from './PickMenu.vue'

await mountPage(PickMenu)
