/*
 * Runs the page with the shared robots of a team market, and the dialogs around it, in a browser
 * against canned server answers. An answer belongs to a path and can be a value, a promise, a
 * Refusal or a function, so a test can hold a response back until the user has done something
 * else. The helpers that show a page return the function sent, which lists the data of the
 * requests made to a path, and many expectations count or compare these. The tests for deploying
 * and pushing open their dialogs directly through the modal definitions, without the page.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, nextTick, ref } from 'vue'
import { openSelect, showTestPage } from '@/account/test-page'
import { Refusal } from '@/account/fake-service'
import { usePermissionStore } from '@/account/permission-store'
import { useUserStore } from '@/account/user-store'
import { createDeferred } from '@/foundation/helpers/promises'
import { getOpenModals } from '@/foundation/page/modals'
import { storeAndReportPageWork } from '@/foundation/page/unsaved-work'
import { useMarketStore } from '../market-store'
import { MARKETS, showMarketPage, testMarket } from '../test-market'
import { deployRobotModal, versionPushModal } from './app-modals'
import TeamMarketApp from './TeamMarketApp.vue'

const LIST = '/api/robot/market-resource/get-all-app-list'
const DETAIL = '/api/robot/market-resource/app-detail'
const OBTAIN = '/api/robot/market-resource/obtain'
const ADD = '/api/robot/market-team/add'

const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * The total of 40 exceeds the single record so that the pagination offers a page 2, which a test
 * below clicks. Fields in more replace the defaults, because they are spread last.
 */
const appsNamed = (appName: string, more: object = {}) => ({
  records: [{ marketId: 'a', appId: '1', appName, checkNum: 3, downloadNum: 0, ...more }],
  total: 40,
})

/**
 * Shows the page for a user with two markets, then loads the permissions. The answers of a test
 * are spread last and replace the default for the same path: with { [MARKETS]: [] } the user has
 * no market.
 */
async function show(answers: Record<string, unknown>) {
  const sent = await showMarketPage(TeamMarketApp, {
    [MARKETS]: [testMarket('a'), testMarket('b')],
    [LIST]: appsNamed('Orders'),
    '/api/rpa-auth/user/entitlement': { moduleDesigner: true, moduleExecutor: true },
    '/api/robot/market-resource/update/version-list': [{ version: 3 }, { version: 2 }, { version: 1 }],
    ...answers,
  })
  await usePermissionStore().initPermission()
  return sent
}

/**
 * Clicks the last element with the title, since the same title can also occur earlier in the
 * document, for example on the value that a select currently displays.
 */
async function choose(select: ReturnType<typeof page.getByText>, option: string): Promise<void> {
  await openSelect(select)
  await page.getByTitle(option).last().click()
}

test('if the user double-clicks OK, only one request to create a market is sent', async () => {
  const refusal = createDeferred<Refusal>()
  // The function passed to show reads this variable at the time of a request. The first request
  // therefore waits for the refusal, and the one after the reassignment below gets null, which
  // counts as success.
  let answer: unknown = refusal.promise
  const sent = await show({ [MARKETS]: [], [ADD]: () => answer })
  await button('Click').click()
  await page.getByLabelText('Name').fill('Sales')
  await button('OK').dblClick()
  refusal.resolve(new Refusal('Not now'))
  await expect.element(page.getByText('Not now')).toBeVisible()
  // The form must survive the refusal with its input, because the second attempt below sends it
  // without filling in the name again.
  await expect.element(page.getByLabelText('Name')).toHaveValue('Sales')
  expect(sent(ADD)).toHaveLength(1)
  answer = null
  await button('OK').click()
  await expect.element(page.getByText('Created successfully')).toBeVisible()
})

test("if the list of markets can't be loaded, the page doesn't suggest creating a market", async () => {
  let markets: unknown = []
  await show({ [MARKETS]: () => markets })
  await expect.element(page.getByText(/You have not created/)).toBeVisible()
  const store = useMarketStore()
  // Sets hasLoaded back to false. Otherwise, the successful load of the empty list would still
  // count, and the page could go on suggesting a new market after the failure.
  store.reset()
  markets = new Refusal('Busy')
  await expect(store.refreshTeamList()).rejects.toBeDefined()
  await expect.element(page.getByText(/You have not created/)).not.toBeInTheDocument()
  markets = [testMarket('a')]
  await button('Try again').click()
  await expect.element(page.getByText('Orders')).toBeVisible()
})

test('if the selected team market no longer exists, the page shows the first market', async () => {
  const isOpen = ref(false)
  const lists = { [MARKETS]: [testMarket('a')], [LIST]: appsNamed('Orders') }
  await showMarketPage(() => isOpen.value && h(TeamMarketApp), lists)
  // The store looks the id up in its loaded list. Without a match, activeMarket becomes null, so
  // the page has to start without a selected market.
  useMarketStore().setCurrentMarketItem('gone')
  isOpen.value = true
  await expect.element(page.getByText('Orders')).toBeVisible()
})

test('if the user selects a market while the list is being reloaded, the market stays selected', async () => {
  let markets: unknown = [testMarket('a'), testMarket('b')]
  await show({ [MARKETS]: () => markets })
  const user = useUserStore()
  // The store resets itself on a change of tenant only if there was a former id. This tenant
  // provides that id for the switch to tenant 2 below.
  user.currentTenant = { id: '1', name: 'Sales', tenantType: 'enterprise' }
  const store = useMarketStore()
  const lateResponse = createDeferred<object>()
  markets = lateResponse.promise
  const isLoaded = store.refreshTeamList()
  // This choice is newer than the one that refreshTeamList registered when it started. When the
  // response arrives, the store therefore looks for the id b instead of the empty default id,
  // which would lead to the first market, a.
  store.setCurrentMarketItem('b')
  lateResponse.resolve([testMarket('a'), testMarket('b')])
  await isLoaded
  expect(store.activeMarket?.marketId).toBe('b')
  user.currentTenant = { id: '2', name: 'Stock', tenantType: 'enterprise' }
  await nextTick()
  expect([store.markets, store.activeMarket]).toEqual([[], null])
})

test('if the user quickly clicks Get for two shared robots, only one dialog opens', async () => {
  // Two checks serve the quick clicks, and the third serves the click before the page is hidden.
  // The copy in unanswered shrinks with each permission request, while checks keeps the positions
  // for resolving them.
  const checks = Array.from({ length: 3 }, () => createDeferred<number>())
  const unanswered = [...checks]
  const [orders, wages] = [appsNamed('Orders').records, appsNamed('Wages', { appId: '2' }).records]
  const isOpen = ref(true)
  await showMarketPage(() => isOpen.value && h(TeamMarketApp), {
    [MARKETS]: [testMarket('a')],
    [LIST]: { records: [...orders, ...wages], total: 2 },
    '/api/robot/application/use-permission-check': () => unanswered.shift()?.promise,
    '/api/robot/market-resource/update/version-list': [{ version: 1 }],
    [DETAIL]: {},
  })
  const dialogs = page.getByRole('dialog')
  await button('Get').first().click()
  await button('Get').last().click()
  // Both checks permit the use, so a missing permission can't be the reason why one dialog stays
  // closed. The first click is dropped because the second one has started a newer request.
  for (const check of checks.slice(0, 2)) check.resolve(1)
  await expect.element(dialogs).toBeVisible()
  await expect.poll(() => getOpenModals().length).toBe(1)
  await dialogs.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(dialogs).not.toBeInTheDocument()

  await button('Get').first().click()
  // Hide the page only after the third permission request has been made. No newer click follows,
  // so it is the visibility check in openObtainRobotDialog that must keep the dialog closed.
  await expect.poll(() => unanswered.length).toBe(0)
  isOpen.value = false
  checks[2]?.resolve(1)
  // No event reports that a dialog did not open, so give it half a second to appear.
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(getOpenModals()).toHaveLength(0)
})

test('if the user selects another market, the list of robots starts at page 1 without a filter', async () => {
  const lateResponse = createDeferred<object>()
  const listRequests: object[] = []
  await show({
    '/api/robot/market-user/list': { records: [{ creatorId: '9', realName: 'Ann' }] },
    // Names the robot after the requested market, which shows whose list is on display. The
    // response for page 2 is held back until the user has moved on to market b.
    [LIST](query: { marketId: string; pageNo: number }) {
      listRequests.push(query)
      return query.pageNo === 2 ? lateResponse.promise : appsNamed(`App of ${query.marketId}`)
    },
  })
  await expect.element(page.getByText('App of a')).toBeVisible()
  await choose(page.getByText('Please select a publisher'), 'Ann(--)')
  await vi.waitFor(() => expect(listRequests.at(-1)).toMatchObject({ creatorId: '9' }))
  await page.getByTitle('2', { exact: true }).click()

  useMarketStore().setCurrentMarketItem('b')
  await expect.element(page.getByText('App of b')).toBeVisible()
  lateResponse.resolve(appsNamed('Late'))
  await page.getByRole('article').hover()
  expect(page.getByText('Late', { exact: true }).query()).toBeNull()
  // The first three requests are the initial load, the publisher filter and page 2. Exactly one
  // may follow: a second request for market b, for instance one that still has the old filter,
  // would make the array too long.
  expect(listRequests.slice(3)).toMatchObject([{ marketId: 'b', pageNo: 1, creatorId: '' }])
})

test('if the user selects an older version of a shared robot, the client obtains this version', async () => {
  // The details arrive after the user has chosen version 1. They mark version 2 as online, and
  // this must not overwrite the choice.
  const detail = createDeferred<object>()
  // One entry is used up per request. The first refusal is displayed as an error, the next two
  // lead to the dialog that asks for another name, and the fourth request finds the array empty
  // and succeeds.
  const refusals = [new Refusal('Disk full', '500'), new Refusal('', '600000'), new Refusal('', '600000')]
  const sent = await show({ [DETAIL]: detail.promise, [OBTAIN]: () => refusals.shift() })
  await button('Get').click()
  await expect.element(page.getByTitle('Version 3')).toBeVisible()
  await choose(page.getByTitle('Version 3'), 'Version 1')
  detail.resolve({ versionInfoList: [{ versionNum: 2, online: 1 }] })
  await page.getByRole('checkbox', { name: 'Designer' }).click()
  await button('OK').click()
  await expect.element(page.getByText('Disk full')).toBeVisible()

  await button('OK').click()
  const rename = page.getByRole('dialog', { name: 'Obtain application' })
  await expect.element(rename).toBeVisible()
  // Keep the element itself, because the locator rename would also match the next dialog, which
  // has the same title.
  const refused = rename.element()
  await rename.getByRole('button', { name: 'OK' }).click()
  await vi.waitFor(() => expect(sent(OBTAIN)).toHaveLength(3))
  // Wait until the dialog with the rejected name has disappeared. During its closing animation, the next
  // dialog already opens.
  await expect.poll(() => refused.isConnected).toBe(false)
  await rename.getByRole('textbox').fill('Mine')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText(/Obtained successfully/)).toBeVisible()
  // The third request repeats the taken name, and the fourth has the new one. Both must still
  // contain the version chosen in the first dialog.
  expect(sent(OBTAIN).slice(2)).toMatchObject([
    { appName: 'Orders', version: 1 },
    { appName: 'Mine', version: 1, obtainDirection: ['design'] },
  ])
  // One load when the page opens and one after the robot was obtained. The three refused attempts
  // must not reload the list.
  expect(sent(LIST)).toHaveLength(2)
})

test("if the session expires, the dialog for obtaining a robot restores the user's selection", async () => {
  // The refusal keeps the dialog open after OK, so there is still a selection to store when the
  // session ends.
  const sent = await show({
    [DETAIL]: { versionInfoList: [{ versionNum: 2, online: 1 }] },
    [OBTAIN]: new Refusal('Not now', '500'),
  })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  // Expects version 2 although the version list starts with 3, because the details mark 2 as
  // online. Looking at the last request lets the same check serve before and after the
  // restoration.
  const obtain = async () => {
    await button('OK').click()
    await expect.poll(() => sent(OBTAIN).at(-1)).toMatchObject({ version: 2, obtainDirection: ['design'] })
  }
  await button('Get').click()
  await page.getByRole('checkbox', { name: 'Designer' }).click()
  await obtain()
  expect(storeAndReportPageWork()).toContain('kept')
  // Iterate over a copy, since removing a modal can change the list of open modals during the
  // loop.
  for (const modal of [...getOpenModals()]) modal.remove()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await button('Get').click()
  await expect.element(page.getByRole('checkbox', { name: 'Designer' })).toBeChecked()
  await obtain()
  expect(sent(OBTAIN)).toHaveLength(2)
})

const orders = {
  marketId: 'a',
  appId: '1',
  appName: 'Orders',
  obtainStatus: 0,
  updateStatus: 0,
  allowOperate: true,
  checkNum: 3,
  downloadNum: 0,
}

test('"Select all" in the deployment dialog selects only the people found by the last search', async () => {
  const people = ['Ann', 'Anton', 'Bob'].map((realName) => ({ creatorId: realName, realName }))
  // Imitates the search on the server, with the typed text in the field phone. An empty text
  // matches all three people, Bo matches Bob, and An matches Ann and Anton.
  const sent = await showTestPage({
    '/api/robot/market-user/undeploy-user': ({ phone }: { phone: string }) =>
      people.filter(({ realName }) => realName.includes(phone)),
  })
  void deployRobotModal.open({ record: orders })
  await openSelect(page.getByRole('dialog').getByRole('combobox'))
  await userEvent.keyboard('Bo')
  // Once Ann has disappeared, the result for Bo has replaced the full list.
  await expect.element(page.getByTitle('Ann(--)')).not.toBeInTheDocument()
  await page.getByTitle('Bob(--)').last().click()
  await userEvent.keyboard('An')
  await page.getByTitle('Ann(--)').last().click()
  // Bob was selected in the earlier search and Ann in the current one. The click must replace this
  // selection with the current result, so the request below contains Ann and Anton but not Bob.
  await page.getByText('Select all').click()
  await expect.element(page.getByRole('dialog').getByRole('combobox')).toHaveFocus()
  await page.getByText('Deployed accounts').click()
  await button('Confirm deployment').click()
  await expect
    .poll(() => sent('/api/robot/market-resource/deploy'))
    .toMatchObject([{ userIdList: ['Ann', 'Anton'] }])
})

test('while a search for people in the deployment dialog is loading, the Enter key selects nobody', async () => {
  const person = (realName: string) => ({ creatorId: realName, realName })
  const lateResponse = createDeferred<object[]>()
  // The list without a search text arrives at once, whereas the search for Bob stays open until
  // the test resolves it.
  const sent = await showTestPage({
    '/api/robot/market-user/undeploy-user': ({ phone }: { phone: string }) =>
      phone ? lateResponse.promise : [person('Ann')],
  })
  void deployRobotModal.open({ record: orders })
  await openSelect(page.getByRole('dialog').getByRole('combobox'))
  await expect.element(page.getByTitle('Ann(--)')).toBeVisible()
  // Enter is pressed while Ann may still be the highlighted option from the previous list. If it
  // selected her, her id would appear in the deployment request below.
  await userEvent.keyboard('Bob{Enter}')
  lateResponse.resolve([person('Bob')])
  await expect.element(page.getByTitle('Bob(--)')).toBeVisible()
  await userEvent.keyboard('{Enter}')
  await page.getByText('Deployed accounts').click()
  await button('Confirm deployment').click()
  await expect.poll(() => sent('/api/robot/market-resource/deploy')).toMatchObject([{ userIdList: ['Bob'] }])
})

test("if user ids are numbers, the user can still deselect a recipient of a robot's new version", async () => {
  // Ann gets the row id 0 and the creatorId 7, Bob gets 1 and 8. As the two kinds of id differ,
  // the expected list [8] proves that creatorId is sent, and as a number.
  const accounts = ['Ann', 'Bob'].map((name, index) => ({ id: index, creatorId: index + 7, name }))
  const sent = await showTestPage({
    '/api/robot/market-resource/deployed-user': { records: accounts, total: 2 },
    '/api/robot/market-resource/update/version-list': [{ version: 1 }],
  })
  void versionPushModal.open({ record: orders })
  const [ann, bob] = ['Ann', 'Bob'].map((name) =>
    page.getByRole('row').filter({ hasText: name }).getByRole('checkbox'),
  )
  await ann?.click()
  await bob?.click()
  await expect.element(ann!).toBeChecked()
  await ann?.click()
  await page.getByRole('radio').click()
  await button('Confirm push').click()
  await expect.poll(() => sent('/api/robot/market-resource/update/push')).toMatchObject([{ userIdList: [8] }])
})

test('if the session expires, the deployment dialog restores the selected people', async () => {
  const people = [{ creatorId: '9', realName: 'Ann' }]
  await showTestPage({ '/api/robot/market-user/undeploy-user': people })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  const dialog = page.getByRole('dialog')
  void deployRobotModal.open({ record: orders })
  await choose(dialog.getByRole('combobox'), 'Ann(--)')
  expect(storeAndReportPageWork()).toContain('kept')
  for (const modal of [...getOpenModals()]) modal.remove()
  await expect.element(dialog).not.toBeInTheDocument()
  // The view count has risen from 3 to 4 in the meantime. The stored selection must be found again
  // even though the record is no longer identical.
  void deployRobotModal.open({ record: { ...orders, checkNum: 4 } })
  await expect.element(dialog.getByText('Ann(--)')).toBeVisible()
})

test("if the server doesn't unpublish a shared robot, the client shows an error", async () => {
  // The request itself succeeds, but its result is false. unpublishApp must turn this into an
  // error message and report that nothing was removed, so the list isn't loaded again.
  const sent = await show({
    [LIST]: appsNamed('Orders', { allowOperate: true }),
    '/api/robot/market-resource/delete-app': false,
  })
  await button('Operate').click()
  await page.getByRole('menuitem', { name: 'Unpublish' }).click()
  await page.getByRole('dialog').getByRole('button').last().click()
  await expect.element(page.getByText('Operation failed')).toBeVisible()
  expect(sent(LIST)).toHaveLength(1)
})

test('after the user has obtained a shared robot, the list of shared robots is loaded again', async () => {
  // The removal is confirmed by the server only when the dialog for obtaining the robot is already
  // open. The list is then reloaded behind the dialog, which must stay usable and still trigger
  // the third load.
  const isRemoved = createDeferred<boolean>()
  const sent = await show({
    [LIST]: appsNamed('Orders', { allowOperate: true }),
    '/api/robot/market-resource/delete-app': isRemoved.promise,
    [DETAIL]: {},
    [OBTAIN]: true,
  })
  await button('Operate').click()
  await page.getByRole('menuitem', { name: 'Unpublish' }).click()
  await page.getByRole('dialog').getByRole('button').last().click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await button('Get').click()
  await page.getByRole('checkbox', { name: 'Designer' }).click()
  isRemoved.resolve(true)
  await expect.poll(() => sent(LIST)).toHaveLength(2)
  await button('OK').click()
  await expect.poll(() => sent(LIST)).toHaveLength(3)
})

test('if a shared robot has the security level red, the checkbox "Designer" is disabled', async () => {
  await show({
    [LIST]: appsNamed('Wages', { securityLevel: 'red' }),
    [DETAIL]: { versionInfoList: [{ versionNum: 2, online: 1 }] },
  })
  await button('Get').click()
  // The version list starts with 3, so version 2 appears once the details have been applied.
  // Checking the boxes earlier could catch a state that is not final.
  await expect.element(page.getByTitle('Version 2')).toBeVisible()
  await expect.element(page.getByRole('checkbox', { name: 'Designer' })).toBeDisabled()
  await expect.element(page.getByRole('checkbox', { name: 'Executor' })).toBeEnabled()
})

test('if the user may not use a shared robot, clicking Get opens a dialog to request permission', async () => {
  const APPLY = '/api/robot/application/submit-use-application'
  // The answer 0 means that the user has no permission. openObtainRobotDialog then asks whether to
  // apply, and loads neither versions nor details.
  const sent = await show({ '/api/robot/application/use-permission-check': 0 })
  await button('Get').click()
  await button('OK').click()
  await expect.element(page.getByText('Application sent')).toBeVisible()
  expect(sent(APPLY)).toEqual([{ appId: '1', marketId: 'a' }])
  expect(sent(DETAIL)).toEqual([])
})

test('the details of a shared robot contain no scripts or unsafe links from its author', async () => {
  await show({
    [DETAIL]: {
      appName: 'Orders',
      checkNum: 44,
      downloadNum: 0,
      fileName: 'manual.txt',
      filePath: 'javascript:alert(1)',
      videoPath: 'file:///etc/passwd',
      useDescription: '<p>Read me<img src="x" onerror="alert(1)"></p>',
    },
  })
  await page.getByText('Orders').click()
  await expect.element(page.getByText('Read me')).toBeVisible()
  await expect.element(page.getByText('manual.txt')).toBeVisible()
  // One selector covers the three fields above: a link from filePath, a video from videoPath and
  // the handler in the description. The file name must still appear as plain text.
  expect(document.querySelector('.ant-drawer :is(a, video, [onerror])')).toBeNull()
  await button('Close').click()
  // The list said 3 views and the details say 44, so closing the drawer must carry the newer
  // number over to the list.
  await expect.element(page.getByRole('article').getByText('44')).toBeVisible()
})
