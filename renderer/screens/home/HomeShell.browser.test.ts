/*
 * Checks that the menus of the home shell follow the routes and permissions, and that a broken
 * screen doesn't block the others. A small route tree takes the place of the client's routes, and
 * the entitlement answer of the fake server decides which groups are displayed. Each test gets new
 * stores and answers, but all tests share the router, so the setup navigates to `designer` each
 * time.
 */
import { installFakeServer } from '@/account/fake-service'
import { usePermissionStore } from '@/account/permission-store'
import { setRouter } from '@/foundation/page/navigation'
import { ConfigProvider } from '@/ui'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h, type VNode } from 'vue'
import { createMemoryHistory, createRouter, RouterView, type RouteRecordRaw } from 'vue-router'
import HomeShell from './HomeShell.vue'

const entitlement = '/api/rpa-auth/user/entitlement'

const Page = { render: () => h('p', 'A page') }
/**
 * Fails while rendering, not while loading, so the error occurs inside the shell that is already
 * displayed.
 */
const BrokenPage = {
  render(): VNode {
    throw new Error('Broken')
  },
}

/**
 * Builds a top-level group whose path redirects to its first child. Each child gets the name of
 * the group in its `meta`. The child's own `meta` is spread last, so it can add flags such as
 * `notMenu` and would win over `group`.
 */
function groupOf(name: string, children: RouteRecordRaw[]): RouteRecordRaw {
  const [first] = children
  return {
    path: `/${name}`,
    name,
    component: HomeShell,
    redirect: { name: first?.name },
    meta: { show: true, permission: true },
    children: children.map((child) => ({ ...child, meta: { group: name, ...child.meta } })),
  }
}

/**
 * The redirects form a chain: `designer` leads to `projectManagement`, which leads to
 * `projectCreated`. The market page throws, so a test must open it explicitly.
 */
const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { path: '/arrange', name: 'arrange', component: Page, meta: { show: false } },
    groupOf('designer', [
      {
        path: 'projects',
        name: 'projectManagement',
        component: RouterView,
        redirect: { name: 'projectCreated' },
        children: [
          { path: 'created', name: 'projectCreated', component: Page },
          { path: 'market', name: 'projectMarket', component: BrokenPage },
        ],
      },
    ]),
    groupOf('actuator', [
      { path: 'robots', name: 'robots', component: Page },
      { path: 'tasks', name: 'scheduleTasks', component: Page, meta: { notMenu: true } },
    ]),
    groupOf('applicationMarket', [{ path: 'markets', name: 'teamMarkets', component: Page }]),
  ],
})
setRouter(router)

const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * Reads the button texts of a menu in their displayed order. `banner` is the header and
 * `complementary` is the side menu.
 */
const labels = (part: 'banner' | 'complementary') =>
  page
    .getByRole(part)
    .getByRole('navigation')
    .getByRole('button')
    .elements()
    .map(({ textContent }) => textContent.trim())
const getRouteName = () => router.currentRoute.value.name

let answers: Record<string, unknown>

beforeEach(async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  // The tests replace entries of this object later, to change what the server answers while the
  // shell is displayed.
  answers = {
    [entitlement]: { moduleDesigner: true, moduleExecutor: true },
    '/rpa-auth/tenant/list': [],
  }
  installFakeServer(answers)
  await usePermissionStore().initPermission()
  await router.push({ name: 'designer' })
  render(ConfigProvider, {
    slots: { default: () => h(RouterView) },
    global: { plugins: [pinia, router] },
  })
})

test('the header shows only the parts of the client that are enabled for the current workspace', async () => {
  // The entitlement has no `moduleMarket`, so the group `applicationMarket` is missing although
  // its route exists.
  expect(labels('banner')).toEqual(['Designer', 'Actuator'])
  expect(labels('complementary')).toEqual(['My Projects', 'What I have acquired'])

  await button('Actuator').click()
  await vi.waitFor(() => expect(labels('complementary')).toEqual(['Applications']))
  // `scheduleTasks` belongs to the open group but is missing from the side menu because of
  // `notMenu`. Clicking the header button of the open group must not redirect to its first child,
  // `robots`.
  await router.push({ name: 'scheduleTasks' })
  await button('Actuator').click()
  expect(getRouteName()).toBe('scheduleTasks')

  answers[entitlement] = { moduleMarket: true }
  const permissions = usePermissionStore()
  // Simulates a change of workspace: the old permissions are dropped before the new answer is
  // requested.
  permissions.reset()
  await permissions.initPermission()
  await vi.waitFor(() => expect(labels('banner')).toEqual(['Application Market']))
})

test('if the user has no permissions in the current workspace, the side menu is empty', async () => {
  await router.push({ name: 'teamMarkets' })
  // Waits for the market screen, so that the permissions disappear while its group is open.
  await expect.element(button('My Requests')).toBeVisible()

  answers[entitlement] = {}
  const permissions = usePermissionStore()
  permissions.reset()
  await permissions.initPermission()
  await expect.poll(() => labels('complementary')).toEqual([])
})

test('if a screen throws an error while rendering, the user can still open another screen', async () => {
  // Keeps the expected rendering error out of the test output.
  vi.spyOn(console, 'error').mockReturnValue()
  await button('What I have acquired').click()
  await expect.element(page.getByRole('alert')).toBeVisible()
  await button('My Projects').click()
  await expect.element(page.getByText('A page')).toBeVisible()
})
