/*
 * Mounts the main window's `App` with a router whose single route renders a paragraph inside
 * `main`. The paragraph is needed because the benchmark waits for `main *`, which an empty `main`
 * would never match.
 */
import '../../../renderer/foundation/page/key-guard'
import { setRouter } from '../../../renderer/foundation/page/navigation'
import App from '../../../renderer/windows/index/App.vue'
import { startMainPage, runAfterPageLoad } from '../../../renderer/windows/index/start-up'
import { mountPage } from '@/ui/frame/mount-page'
import { h } from 'vue'
import { createRouter, createWebHashHistory } from 'vue-router'

/** The main window with an empty screen instead of the home screen. */
const router = createRouter({
  history: createWebHashHistory(),
  routes: [{ path: '/', component: { render: () => h('main', h('p', 'Nothing')) } }],
})

setRouter(router)
await mountPage(App, router)
runAfterPageLoad(startMainPage)
