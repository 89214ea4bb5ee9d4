import { AuthKit } from '@/account/auth-kit'
import { setAuthBaseUrl } from '@/foundation/transport/auth-http'
import { getApiBaseUrl } from '@/foundation/transport/env'
import { message } from '@/ui'
import { createRouter, createWebHashHistory } from 'vue-router'

/**
 * Creates a router for the account pages that are usually part of the console's website. Here they send their
 * requests to the engine on this computer.
 */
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
