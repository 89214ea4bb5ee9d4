import { AuthKit } from '@/account/auth-kit'
import { setAuthBaseUrl } from '@/foundation/transport/auth-http'
import { getApiBaseUrl } from '@/foundation/transport/env'
import { message } from '@/ui'
import { createRouter, createWebHashHistory } from 'vue-router'

/** Hosts the pages of the console's sign-in site, before the engine on this machine. */
export function createAccountRouter() {
  const baseUrl = getApiBaseUrl()
  setAuthBaseUrl(baseUrl)
  const onFinish = () => void message.success('finish')
  return createRouter({
    history: createWebHashHistory(),
    routes: [
      { path: '/invite', component: AuthKit.InvitePage, props: { baseUrl, downloadUrl: location.pathname } },
      { path: '/login', component: AuthKit.LoginPage, props: { baseUrl, onFinish } },
    ],
  })
}
