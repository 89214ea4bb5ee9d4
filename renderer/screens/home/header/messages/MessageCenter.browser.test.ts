/*
 * Tests the notification panel together with the market store: loading pages of unread messages,
 * following the link of a message and accepting an invitation. Some server answers are functions,
 * so they can depend on the requested page or change between requests. The recorded requests then
 * show which pages were loaded and which messages were marked as read. Where the current route
 * matters, a test installs its own router with an in-memory history.
 */
import { range } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { Refusal } from '@/account/fake-service'
import { APPLICATIONMARKET, TEAMMARKETS } from '@/app/route-names'
import { setRouter } from '@/foundation/page/navigation'
import { useMarketStore } from '@/screens/market/market-store'
import { MARKETS, showMarketPage, testMarket } from '@/screens/market/test-market'
import MessageCenter from './MessageCenter.vue'

const LIST = '/api/robot/notify/notify-List'
const READ = '/api/robot/notify/set-selected-notify-read'

/** Returns one of three pages of messages. On each page, the first message is unread. */
const pageOf = (pageNo: number) => ({
  pages: 3,
  total: 30,
  records: range(10).map((index) => ({
    id: `${pageNo}.${index}`,
    messageInfo: `[Market] <b>${pageNo}.${index}</b>`,
    messageType: 'teamMarketUpdate',
    marketId: 'b',
    operateResult: index ? 2 : 1,
  })),
})

const getVisibleMessages = () =>
  [...document.querySelectorAll('li p')].map(({ textContent }) => textContent?.trim())

/**
 * Opens the panel and waits for the ten messages of the first page, so a test starts from a loaded
 * list. The returned function gives the requests that were sent to a path.
 */
async function openNotifications(answer: (query: { pageNo: number }) => unknown) {
  const answers = { [LIST]: answer, [MARKETS]: [testMarket('a'), testMarket('b')] }
  const sent = await showMarketPage(() => h(MessageCenter), answers)
  await page.getByRole('button', { name: 'Notifications' }).click()
  await vi.waitFor(() => expect(getVisibleMessages()).toHaveLength(10))
  return sent
}

test('if a page of unread notifications fails to load, reopening the list loads all pages', async () => {
  const failures = [new Refusal('Busy')]
  // The array holds a single failure, so only the first request for page 2 is refused. After that,
  // pop returns undefined and the normal page is used.
  const sent = await openNotifications(({ pageNo }) => (pageNo === 2 && failures.pop()) || pageOf(pageNo))
  await page.getByText('Unread').click()
  await expect.element(page.getByText('Busy')).toBeVisible()
  await page.getByText('All', { exact: true }).click()
  await page.getByText('Unread').click()
  await expect.element(page.getByText('End of list')).toBeVisible()
  // Each page has one unread message. The tags show up as text, so the panel doesn't interpret a
  // message as HTML.
  expect(getVisibleMessages()).toEqual([1, 2, 3].map((pageNo) => `[Market] <b>${pageNo}.0</b>`))
  // Opening loads page 1, and page 2 fails. Switching to All empties the list, so page 1 is
  // requested again, followed by pages 2 and 3.
  expect(sent(LIST)).toMatchObject([1, 2, 1, 2, 3].map((pageNo) => ({ pageNo })))
})

test("if a navigation guard prevents opening a notification's link, the notification stays unread", async () => {
  const sent = await openNotifications(({ pageNo }) => pageOf(pageNo))
  const component = { render: () => null }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/editor', component },
      { path: '/markets', name: TEAMMARKETS, component },
    ],
  })
  await router.push('/editor')
  // The guard is added after the first push, which would otherwise use up the single false. It
  // blocks the first click on View and lets the second one pass.
  router.beforeEach(vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true))
  setRouter(router)
  const view = page.getByRole('button', { name: 'View', exact: true })
  await view.click()
  expect([sent(READ), useMarketStore().activeMarket?.marketId]).toEqual([[], 'a'])
  await view.click()
  await vi.waitFor(() => expect(useMarketStore().activeMarket?.marketId).toBe('b'))
  expect(sent(READ)).toEqual([{ notifyId: '1.0' }])
})

test('if the user accepts an invitation to a team market, the current market stays selected', async () => {
  const markets = [testMarket('a'), testMarket('b')]
  const invitation = { id: '1', messageInfo: 'Join us', messageType: 'teamMarketInvite', operateResult: 1 }
  await showMarketPage(() => h(MessageCenter), {
    [LIST]: { pages: 1, total: 1, records: [invitation] },
    // This returns the same array on each request, so the market added on acceptance appears at
    // the next reload. It is added in front, so a reload that simply selected the first market
    // would be noticed.
    [MARKETS]: () => markets,
    '/api/robot/notify/accept-join-team': () => markets.unshift(testMarket('new')),
  })
  // After joining, the markets are reloaded only if the current route has this resource. Without
  // it, the list would stay at two markets.
  const routes = [{ path: '/', component: { render: () => null }, meta: { resource: APPLICATIONMARKET } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/')
  setRouter(router)
  const store = useMarketStore()
  store.setCurrentMarketItem('b')
  await page.getByRole('button', { name: 'Notifications' }).click()
  await page.getByText('Unread').click()
  await page.getByRole('button', { name: 'Join' }).click()
  await vi.waitFor(() => expect(store.markets).toHaveLength(3))
  expect(store.activeMarket?.marketId).toBe('b')
  await expect.element(page.getByRole('button', { name: 'Joined' })).toBeDisabled()
})
