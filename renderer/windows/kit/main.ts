import { mountPage } from '@/ui/frame/mount-page'
import { RouterView } from 'vue-router'
import { createAccountRouter } from './account-router'
import KitPage from './KitPage.vue'

// A route such as `#/invite` is a whole page; any other hash names a section of the kit.
if (location.hash.startsWith('#/')) void mountPage(RouterView, createAccountRouter())
else void mountPage(KitPage)
