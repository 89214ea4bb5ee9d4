import { AuthKit } from '@/account/auth-kit'
import { setAuthBaseUrl } from '@/foundation/transport/auth-http'
import { getApiBaseUrl } from '@/foundation/transport/env'
import { message } from '@/ui'
import { createRouter, createWebHashHistory } from 'vue-router'

/**
 * Creates a router for the sign-in and invitation pages. They usually belong to the website of the remote
 * server. Here, developers can try them out with the engine on this computer.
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
