/*
 * Mounts the recorder page on a transparent page background.
 */
import '@/foundation/page/key-guard'
import { mountPage } from '@/ui/frame/mount-page'
import RecordPage from './RecordPage.vue'

document.body.style.background = 'transparent'
await mountPage(RecordPage)
