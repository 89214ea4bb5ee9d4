import { describe, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { useUserStore } from '@/account/user-store'
import { openSelect } from '@/account/test-page'
import { Refusal } from '@/account/fake-service'
import type { TeamMarket } from '@/api/console/market-teams'
import { createDeferred } from '@/foundation/helpers/promises'
import { storeAndReportPageWork } from '@/foundation/page/unsaved-work'
import { h, ref } from 'vue'
import { clipboardManager } from '@/foundation/platform/platform'
import { useMarketStore } from '../market-store'
import { MARKETS, showMarketPage, testMarket } from '../test-market'
import TeamMarketManage from './TeamMarketManage.vue'

const INFO = '/api/robot/market-team/info'
const EDIT = '/api/robot/market-team/edit'
const MEMBERS = '/api/robot/market-user/list'
const INVITE = '/api/robot/market-user/invite'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const members = ['owner', 'admin', 'acquirer'].map((userType) => ({
  creatorId: userType,
  userName: userType,
  userType,
}))

async function show(membership: Partial<TeamMarket>, answers: Record<string, unknown> = {}) {
  const market = testMarket('a', membership)
  const sent = await showMarketPage(TeamMarketManage, {
    [MARKETS]: [market],
    [INFO]: market,
    [MEMBERS]({ userName }: { userName: string }) {
      const records = members.filter((member) => member.userName.includes(userName))
      return { records, total: records.length }
    },
    ...answers,
  })
  await expect.element(page.getByText('Ann')).toBeVisible()
  return sent
}

const getActionLabels = () =>
  [...document.querySelectorAll<HTMLElement>('button:enabled, .rpa-icon-button[aria-label]')]
    .map((control) => control.ariaLabel ?? control.innerText.trim())
    .filter(Boolean)

describe('buttons on the page of a team market', () => {
  const [leave, invite] = ['Leave the team', 'Invite Member']
  const changes = ['Disband the team', 'Edit Market Name', 'Edit Market Description']
  test.each<[Partial<TeamMarket>, string[]]>([
    [{ userType: 'owner' }, [leave, ...changes, invite, 'Remove', 'Remove']],
    [{ userType: 'owner', marketType: 'public' }, [leave, invite, 'Remove']],
    [{ userType: 'admin' }, [leave, invite, 'Remove', 'Remove']],
    [{ userType: 'author' }, [leave]],
    [{ userType: 'acquirer' }, [leave]],
  ])('a member with the role %o sees only the buttons for this role', async (membership, actions) => {
    await show(membership)
    await vi.waitFor(() => expect(getActionLabels()).toEqual(actions))
  })
})

test("if the user's role in a market has changed since the list was loaded, the page uses the new role", async () => {
  await show({ userType: 'acquirer' }, { [INFO]: testMarket('a', { userType: 'admin' }) })
  await expect.element(button('Invite Member')).toBeVisible()
})

test('if a search finds only one member, the button "Leave the team" is still shown', async () => {
  await show({})
  await page.getByPlaceholder('Please enter username').fill('admin')
  await expect.element(page.getByText('A total of 1 items')).toBeVisible()
  await expect.element(button('Leave the team')).toBeVisible()
})

test('if saving the description of a market fails, the typed text is kept for the next edit', async () => {
  const sent = await show({}, { [EDIT]: new Refusal('Not now') })
  async function edit(label: string, keys: string): Promise<void> {
    await button(`Edit ${label}`).click()
    await page.getByRole('textbox', { name: label }).clear()
    await userEvent.keyboard(`${keys}{Tab}`)
  }
  await edit('Market Name', ' ')
  await expect.element(page.getByText('Please enter the team market name')).toBeVisible()
  const marketDescribe = 'More than twenty letters'
  await edit('Market Description', marketDescribe)
  await expect.element(page.getByText('Not now')).toBeVisible()
  await expect.element(page.getByText('Old text')).toBeVisible()
  expect(sent(EDIT)).toEqual([{ marketId: 'a', marketName: 'Market a', marketDescribe }])
  await button('Edit Market Description').click()
  await expect.element(page.getByRole('textbox', { name: 'Market Description' })).toHaveValue(marketDescribe)
})

test('if saving a market description fails, the typed text reappears when the user returns to the page', async () => {
  const answer = createDeferred<Refusal>()
  const isShown = ref(true)
  const market = testMarket('a')
  const answers: Record<string, unknown> = { [MARKETS]: [market], [INFO]: market, [EDIT]: answer.promise }
  await showMarketPage(() => isShown.value && h(TeamMarketManage), answers)
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  const field = page.getByRole('textbox', { name: 'Market Description' })
  await button('Edit Market Description').click()
  await field.fill('For all of accounting')
  await userEvent.keyboard('{Enter}')
  expect(storeAndReportPageWork()).toContain('"Market Description"')
  sessionStorage.clear()

  isShown.value = false
  await expect.element(field).not.toBeInTheDocument()
  isShown.value = true
  // The request to save the text is still pending. The text field only opens again if the request fails.
  await expect.element(button('Edit Market Description')).toBeVisible()
  expect(field.query()).toBeNull()
  isShown.value = false
  answer.resolve(new Refusal('Not now'))
  await expect.element(page.getByText(/kept in this window/)).toBeVisible()
  isShown.value = true
  await expect.element(field).toHaveValue('For all of accounting')
  answers[EDIT] = true
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('For all of accounting')).toBeVisible()
  expect(storeAndReportPageWork()).toBe('')
})

test('if the user edits the description of a market, the line breaks are kept', async () => {
  const lines = 'For all\nof accounting\n\nAsk Bob'
  const sent = await show({ marketDescribe: lines }, { [EDIT]: true })
  await button('Edit Market Description').click()
  const field = page.getByRole('textbox', { name: 'Market Description' })
  await expect.element(field).toHaveValue(lines)
  expect(field.element().scrollHeight).toBeLessThanOrEqual(field.element().clientHeight)
  await userEvent.keyboard('{Control>}{End}{/Control}.{Enter}')
  await expect.poll(() => sent(EDIT)).toMatchObject([{ marketDescribe: `${lines}.` }])
})

test.each(['900100', '5001'])(
  'if leaving a deleted market fails with the error code %s, the market disappears from the list',
  async (code) => {
    const markets = [testMarket('a', { userType: 'author' })]
    await show(markets[0] ?? {}, {
      [MARKETS]: () => [...markets],
      '/api/robot/market-team/leave'() {
        markets.length = 0
        return new Refusal('You are not in this market', code)
      },
    })
    await button('Leave the team').click()
    await button('OK').click()
    await expect.poll(() => useMarketStore().markets).toEqual([])
  },
)

test('a removed member disappears from the list even if the server does not respond to the removal', async () => {
  const remainingMembers = [...members]
  await show(
    {},
    {
      [MARKETS]: () => (remainingMembers.length === 1 ? new Error('Network Error') : [testMarket('a')]),
      [MEMBERS]: () => ({ records: [...remainingMembers], total: remainingMembers.length }),
      '/api/robot/market-user/delete'() {
        remainingMembers.pop()
        return remainingMembers.length === 2 ? new Error('Network Error') : true
      },
    },
  )
  for (const count of [2, 1]) {
    await button('Remove').last().click()
    await button('OK').click()
    await expect.element(page.getByText(`A total of ${count} items`)).toBeVisible()
  }
})

test('a double click on Remove removes only one person from the list of people to invite', async () => {
  const people = ['Ann', 'Bob', 'Cid'].map((realName) => ({ creatorId: realName, realName, phone: '138' }))
  await show({}, { '/api/robot/market-user/get/user': people })
  await button('Invite Member').click()
  await openSelect(page.getByText('Enter a username or phone number'))
  await userEvent.keyboard('138')
  for (const { realName } of people) await page.getByTitle(`${realName}(138)`).last().click()
  await page.getByRole('listitem').getByRole('button', { name: 'Remove' }).first().dblClick()
  await expect.element(page.getByRole('listitem').getByText('Cid(138)')).not.toBeInTheDocument()
  await expect.element(page.getByRole('listitem').getByText('Bob(138)')).toBeVisible()
})

test('if the user presses Enter twice, the only person in the search result stays selected', async () => {
  const bob = { creatorId: '5', realName: 'Bob', phone: '138' }
  await show({}, { '/api/robot/market-user/get/user': [bob] })
  await button('Invite Member').click()
  await openSelect(page.getByText('Enter a username or phone number'))
  await userEvent.keyboard('Bo')
  await expect.element(page.getByTitle('Bob(138)')).toBeVisible()
  await userEvent.keyboard('{Enter}{Enter}')
  await expect.element(page.getByRole('listitem').getByText('Bob(138)')).toBeVisible()
})

test('while a search for people to invite is loading, the Enter key selects nobody', async () => {
  const person = (realName: string) => ({ creatorId: realName, realName, phone: '138' })
  const lateResponse = createDeferred<object[]>()
  await show(
    {},
    {
      '/api/robot/market-user/get/user': ({ keyword }: { keyword: string }) =>
        keyword === 'An' ? [person('Ann')] : lateResponse.promise,
    },
  )
  await button('Invite Member').click()
  await openSelect(page.getByText('Enter a username or phone number'))
  await userEvent.keyboard('An')
  await expect.element(page.getByTitle('Ann(138)')).toBeVisible()
  await userEvent.keyboard('{Backspace}{Backspace}Bob{Enter}')
  lateResponse.resolve([person('Bob')])
  await expect.element(page.getByTitle('Bob(138)')).toBeVisible()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('listitem').getByText('Bob(138)')).toBeVisible()
  expect(page.getByRole('listitem').getByText('Ann(138)').query()).toBeNull()
})

test('if the user opens the tab "Invite Link" and returns, the selected people are still listed', async () => {
  const bob = { creatorId: '5', realName: 'Bob', phone: '138' }
  const sent = await show(
    {},
    {
      '/api/robot/market-user/get/user': [bob],
      '/api/robot/market-invite/generate-invite-link': { inviteKey: 'k' },
      [INVITE]: true,
    },
  )
  const copy = vi.spyOn(clipboardManager, 'writeClipboardText').mockRejectedValue(new Error('locked'))
  await button('Invite Member').click()
  await openSelect(page.getByText('Enter a username or phone number'))
  await userEvent.keyboard('Bo')
  await page.getByTitle('Bob(138)').click()
  await page.getByRole('tab', { name: 'Invite Link' }).click()
  await button('Copy Link').click()
  await expect.element(page.getByText(/Could not copy/)).toBeVisible()
  expect(copy).toHaveBeenCalledWith(expect.stringMatching(/login\/#\/invite\?inviteKey=k$/))

  await page.getByRole('tab', { name: 'Direct Add' }).click()
  await expect.element(page.getByRole('listitem').getByText('Bob(138)')).toBeVisible()
  await button('Confirm').click()
  await vi.waitFor(() =>
    expect(sent(INVITE)).toEqual([{ marketId: 'a', userInfoList: [{ ...bob, userType: 'acquirer' }] }]),
  )
})
