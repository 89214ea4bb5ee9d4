/*
 * Mounts the recorder menu on a transparent page background.
 */
import '@/foundation/page/key-guard'
import { mountPage } from '@/ui/frame/mount-page'
import RecordMenu from './RecordMenu.vue'

document.body.style.background = 'transparent'
await mountPage(RecordMenu)
