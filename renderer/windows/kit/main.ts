import { mountPage } from '@/ui/frame/mount-page'
import KitPage from './KitPage.vue'

void mountPage(KitPage)
