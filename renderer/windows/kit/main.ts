import { mountPage } from '@/ui/frame/mount-page'
import { RouterView } from 'vue-router'
import { createAccountRouter } from './account-router'
import KitPage from './KitPage.vue'

// If the URL ends with a route such as `#/invite`, display the sign-in or invitation page. Otherwise, the
// hash is the name of a section with UI components.
if (location.hash.startsWith('#/')) void mountPage(RouterView, createAccountRouter())
else void mountPage(KitPage)
