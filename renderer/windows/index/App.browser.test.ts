import { installFakeServer } from '@/account/fake-service'
import { setRouter } from '@/foundation/page/navigation'
import { ConfigProvider } from '@/ui'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import App from './App.vue'
import { permissionGuard } from './permission-guard'

const entitlement = '/api/rpa-auth/user/entitlement'

const pageOf = (name: string) => ({
  path: `/${name}`,
  name,
  component: { render: () => h('p', `Page ${name}`) },
  meta: { permission: true },
})

test("if the permissions can't be loaded, the user can retry and then sees the first permitted page", async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const answers: Record<string, unknown> = {
    [entitlement]: new Error('Network Error'),
    '/scheduler/browser/plugins/get_support': { browsers: [] },
  }
  installFakeServer(answers)
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', redirect: '/designer' },
      ...['designer', 'actuator', 'applicationMarket'].map(pageOf),
    ],
  })
  router.beforeEach(permissionGuard)
  setRouter(router)
  render(ConfigProvider, { slots: { default: () => h(App) }, global: { plugins: [createPinia(), router] } })

  const retry = page.getByRole('button', { name: 'Retry' })
  await expect.element(retry).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Close' })).toBeVisible()
  answers[entitlement] = { moduleMarket: true, moduleExecutor: true }
  await retry.click()
  await expect.element(page.getByText('Page actuator')).toBeVisible()
})
