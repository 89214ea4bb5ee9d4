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
const appsNamed = (appName: string, more: object = {}) => ({
  records: [{ marketId: 'a', appId: '1', appName, checkNum: 3, downloadNum: 0, ...more }],
  total: 40,
})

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

async function choose(select: ReturnType<typeof page.getByText>, option: string): Promise<void> {
  await openSelect(select)
  await page.getByTitle(option).last().click()
}

test('creates one market for a double click, and says so after any answer but a refusal', async () => {
  const refusal = createDeferred<Refusal>()
  let answer: unknown = refusal.promise
  const sent = await show({ [MARKETS]: [], [ADD]: () => answer })
  await button('Click').click()
  await page.getByLabelText('Name').fill('Sales')
  await button('OK').dblClick()
  refusal.resolve(new Refusal('Not now'))
  await expect.element(page.getByText('Not now')).toBeVisible()
  await expect.element(page.getByLabelText('Name')).toHaveValue('Sales')
  expect(sent(ADD)).toHaveLength(1)
  answer = null
  await button('OK').click()
  await expect.element(page.getByText('Created successfully')).toBeVisible()
})

test('a list of markets that could not be loaded is no reason to create one', async () => {
  let markets: unknown = []
  await show({ [MARKETS]: () => markets })
  await expect.element(page.getByText(/You have not created/)).toBeVisible()
  const store = useMarketStore()
  store.reset()
  markets = new Refusal('Busy')
  await expect(store.refreshTeamList()).rejects.toBeDefined()
  await expect.element(page.getByText(/You have not created/)).not.toBeInTheDocument()
  markets = [testMarket('a')]
  await button('Try again').click()
  await expect.element(page.getByText('Orders')).toBeVisible()
})

test('shows the first market when the one selected before is gone', async () => {
  const isOpen = ref(false)
  const lists = { [MARKETS]: [testMarket('a')], [LIST]: appsNamed('Orders') }
  await showMarketPage(() => isOpen.value && h(TeamMarketApp), lists)
  useMarketStore().setCurrentMarketItem('gone')
  isOpen.value = true
  await expect.element(page.getByText('Orders')).toBeVisible()
})

test('a market that is chosen while the list loads again stays, but not over a switch of the workspace', async () => {
  let markets: unknown = [testMarket('a'), testMarket('b')]
  await show({ [MARKETS]: () => markets })
  const user = useUserStore()
  user.currentTenant = { id: '1', name: 'Sales', tenantType: 'enterprise' }
  const store = useMarketStore()
  const late = createDeferred<object>()
  markets = late.promise
  const isLoaded = store.refreshTeamList()
  store.setCurrentMarketItem('b')
  late.resolve([testMarket('a'), testMarket('b')])
  await isLoaded
  expect(store.activeMarket?.marketId).toBe('b')
  user.currentTenant = { id: '2', name: 'Stock', tenantType: 'enterprise' }
  await nextTick()
  expect([store.markets, store.activeMarket]).toEqual([[], null])
})

test('opens the dialog of the card pressed last, and none once the cards have gone', async () => {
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
  for (const check of checks.slice(0, 2)) check.resolve(1)
  await expect.element(dialogs).toBeVisible()
  await expect.poll(() => getOpenModals().length).toBe(1)
  await dialogs.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(dialogs).not.toBeInTheDocument()

  await button('Get').first().click()
  await expect.poll(() => unanswered.length).toBe(0)
  isOpen.value = false
  checks[2]?.resolve(1)
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(getOpenModals()).toHaveLength(0)
})

test('leaves page, publisher and a late answer behind with the former market', async () => {
  const late = createDeferred<object>()
  const asked: object[] = []
  await show({
    '/api/robot/market-user/list': { records: [{ creatorId: '9', realName: 'Ann' }] },
    [LIST](query: { marketId: string; pageNo: number }) {
      asked.push(query)
      return query.pageNo === 2 ? late.promise : appsNamed(`App of ${query.marketId}`)
    },
  })
  await expect.element(page.getByText('App of a')).toBeVisible()
  await choose(page.getByText('Please select a publisher'), 'Ann(--)')
  await vi.waitFor(() => expect(asked.at(-1)).toMatchObject({ creatorId: '9' }))
  await page.getByTitle('2', { exact: true }).click()

  useMarketStore().setCurrentMarketItem('b')
  await expect.element(page.getByText('App of b')).toBeVisible()
  late.resolve(appsNamed('Late'))
  await page.getByRole('article').hover()
  expect(page.getByText('Late', { exact: true }).query()).toBeNull()
  expect(asked.slice(3)).toMatchObject([{ marketId: 'b', pageNo: 1, creatorId: '' }])
})

test('obtains the version that the user chose, under the name that the rename field shows', async () => {
  const detail = createDeferred<object>()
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
  const refused = rename.element()
  await rename.getByRole('button', { name: 'OK' }).click()
  await vi.waitFor(() => expect(sent(OBTAIN)).toHaveLength(3))
  // Wait until the dialog with the rejected name has disappeared. During its closing animation, the next
  // dialog already opens.
  await expect.poll(() => refused.isConnected).toBe(false)
  await rename.getByRole('textbox').fill('Mine')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText(/Obtained successfully/)).toBeVisible()
  expect(sent(OBTAIN).slice(2)).toMatchObject([
    { appName: 'Orders', version: 1 },
    { appName: 'Mine', version: 1, obtainDirection: ['design'] },
  ])
  expect(sent(LIST)).toHaveLength(2)
})

test('what was ticked over a session comes back beside the enabled version, which is obtained', async () => {
  const sent = await show({
    [DETAIL]: { versionInfoList: [{ versionNum: 2, online: 1 }] },
    [OBTAIN]: new Refusal('Not now', '500'),
  })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  const obtain = async () => {
    await button('OK').click()
    await expect.poll(() => sent(OBTAIN).at(-1)).toMatchObject({ version: 2, obtainDirection: ['design'] })
  }
  await button('Get').click()
  await page.getByRole('checkbox', { name: 'Designer' }).click()
  await obtain()
  expect(storeAndReportPageWork()).toContain('kept')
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

test('one search after another finds people to deploy to, and "Select all" takes those of the last', async () => {
  const people = ['Ann', 'Anton', 'Bob'].map((realName) => ({ creatorId: realName, realName }))
  const sent = await showTestPage({
    '/api/robot/market-user/undeploy-user': ({ phone }: { phone: string }) =>
      people.filter(({ realName }) => realName.includes(phone)),
  })
  void deployRobotModal.open({ record: orders })
  await openSelect(page.getByRole('dialog').getByRole('combobox'))
  await userEvent.keyboard('Bo')
  await expect.element(page.getByTitle('Ann(--)')).not.toBeInTheDocument()
  await page.getByTitle('Bob(--)').last().click()
  await userEvent.keyboard('An')
  await page.getByTitle('Ann(--)').last().click()
  await page.getByText('Select all').click()
  await expect.element(page.getByRole('dialog').getByRole('combobox')).toHaveFocus()
  await page.getByText('Deployed accounts').click()
  await button('Confirm deployment').click()
  await expect
    .poll(() => sent('/api/robot/market-resource/deploy'))
    .toMatchObject([{ userIdList: ['Ann', 'Anton'] }])
})

test('Enter chooses nobody for a deployment until the list answers what was typed', async () => {
  const person = (realName: string) => ({ creatorId: realName, realName })
  const late = createDeferred<object[]>()
  const sent = await showTestPage({
    '/api/robot/market-user/undeploy-user': ({ phone }: { phone: string }) =>
      phone ? late.promise : [person('Ann')],
  })
  void deployRobotModal.open({ record: orders })
  await openSelect(page.getByRole('dialog').getByRole('combobox'))
  await expect.element(page.getByTitle('Ann(--)')).toBeVisible()
  await userEvent.keyboard('Bob{Enter}')
  late.resolve([person('Bob')])
  await expect.element(page.getByTitle('Bob(--)')).toBeVisible()
  await userEvent.keyboard('{Enter}')
  await page.getByText('Deployed accounts').click()
  await button('Confirm deployment').click()
  await expect.poll(() => sent('/api/robot/market-resource/deploy')).toMatchObject([{ userIdList: ['Bob'] }])
})

test('people whose ids are numbers can be chosen for a version, and taken out again', async () => {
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

test('people chosen for a deployment come back, whoever has looked at the application meanwhile', async () => {
  const people = [{ creatorId: '9', realName: 'Ann' }]
  await showTestPage({ '/api/robot/market-user/undeploy-user': people })
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  const dialog = page.getByRole('dialog')
  void deployRobotModal.open({ record: orders })
  await choose(dialog.getByRole('combobox'), 'Ann(--)')
  expect(storeAndReportPageWork()).toContain('kept')
  for (const modal of [...getOpenModals()]) modal.remove()
  await expect.element(dialog).not.toBeInTheDocument()
  void deployRobotModal.open({ record: { ...orders, checkNum: 4 } })
  await expect.element(dialog.getByText('Ann(--)')).toBeVisible()
})

test('reports no unpublishing that the service has not done', async () => {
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

test('an application that was obtained shows so, although its card was drawn anew meanwhile', async () => {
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

test('preselects the enabled version, and keeps a secret app out of the designer', async () => {
  await show({
    [LIST]: appsNamed('Wages', { securityLevel: 'red' }),
    [DETAIL]: { versionInfoList: [{ versionNum: 2, online: 1 }] },
  })
  await button('Get').click()
  await expect.element(page.getByTitle('Version 2')).toBeVisible()
  await expect.element(page.getByRole('checkbox', { name: 'Designer' })).toBeDisabled()
  await expect.element(page.getByRole('checkbox', { name: 'Executor' })).toBeEnabled()
})

test('offers an application in place of the dialog to a user who may not use the app', async () => {
  const APPLY = '/api/robot/application/submit-use-application'
  const sent = await show({ '/api/robot/application/use-permission-check': 0 })
  await button('Get').click()
  await button('OK').click()
  await expect.element(page.getByText('Application sent')).toBeVisible()
  expect(sent(APPLY)).toEqual([{ appId: '1', marketId: 'a' }])
  expect(sent(DETAIL)).toEqual([])
})

test('lets no script of another user into the detail, and hands the view count to the card', async () => {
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
  expect(document.querySelector('.ant-drawer :is(a, video, [onerror])')).toBeNull()
  await button('Close').click()
  await expect.element(page.getByRole('article').getByText('44')).toBeVisible()
})
