/*
 * Browser tests that render the header controls against a fake server and compare the labels of
 * the buttons in order. In both tests, showHeader first fills the permission, configuration and
 * user stores and only then renders, so the tenant type and the offline flag decide which buttons
 * appear.
 */
import { installFakeServer } from '@/account/fake-service'
import { usePermissionStore } from '@/account/permission-store'
import { useUserStore } from '@/account/user-store'
import { useAppConfigStore } from '@/app/app-config'
import { utilsManager } from '@/foundation/platform/platform'
import { ConfigProvider } from '@/ui'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h } from 'vue'
import HeaderControl from './HeaderControl.vue'

/**
 * Lists the buttons in document order. A button without an aria-label contributes its text, so
 * icon buttons and text buttons fit into one list.
 */
const buttons = () =>
  page
    .getByRole('button')
    .elements()
    .map((button) => button.ariaLabel ?? button.textContent)

async function showHeader(tenantType: string, offline_mode: boolean): Promise<void> {
  // The stores used here and the rendered component must share this Pinia instance. Otherwise the
  // component wouldn't see the loaded data.
  const pinia = createPinia()
  setActivePinia(pinia)
  vi.spyOn(utilsManager, 'getAppConfig').mockResolvedValue({
    remote_addr: 'https://console.example',
    offline_mode,
  })
  installFakeServer({
    '/api/rpa-auth/user/entitlement': { moduleConsole: true },
    '/rpa-auth/user/info': { name: 'Ann' },
  })
  await Promise.all([
    usePermissionStore().initPermission(),
    useAppConfigStore().load(),
    useUserStore().getUserInfo(),
  ])
  useUserStore().currentTenant = { id: '7', name: 'Here', tenantType }
  render(ConfigProvider, { slots: { default: () => h(HeaderControl) }, global: { plugins: [pinia] } })
}

test('in offline mode, the header shows an Offline button instead of the button for notifications', async () => {
  await showHeader('personal', true)
  await vi.waitFor(() => expect(buttons()).toEqual(['Offline ▾', 'Help', 'Setting', 'Ann']))
})

test('if an update was downloaded, the header shows a button to view the new version', async () => {
  await showHeader('professional', false)
  const online = ['Help', 'Setting', 'Excellence Center', 'Notifications', 'Ann']
  await vi.waitFor(() => expect(buttons()).toEqual(online))

  const openInBrowser = vi.spyOn(utilsManager, 'openInBrowser').mockReturnValue()
  await page.getByRole('button', { name: 'Excellence Center' }).click()
  // The expected address is remote_addr from showHeader with /admin/ appended.
  expect(openInBrowser).toHaveBeenCalledWith('https://console.example/admin/')

  const { updaterState } = useAppConfigStore()
  // An update that is merely available must not change the header. The extra button depends on
  // downloaded.
  updaterState.couldUpdate = true
  await vi.waitFor(() => expect(buttons()).toEqual(online))
  updaterState.downloaded = true
  await page.getByRole('button', { name: 'Click to view the new version' }).click()
  await expect.element(page.getByText('New Version Found!')).toBeVisible()
})
