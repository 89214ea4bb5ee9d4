import { describe, expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { installFakeServer, Refusal } from '../fake-service'
import InvitePage from './InvitePage.vue'

const INFO = '/robot/market-invite/get-invite-info-by-invite-key'
const ACCEPT = '/robot/market-invite/accept-invite'
const open = { resultCode: '100', marketName: 'Sales', inviterName: 'Ann' }

async function show(query: string, answers: Record<string, unknown>, width = 1280) {
  await page.viewport(width, 750)
  const asked = installFakeServer(answers)
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/', component: InvitePage }],
  })
  await router.push(`/?${query}`)
  render(RouterView, { global: { plugins: [router] } })
  return asked
}

describe.each([1280, 400])('a window %i pixels wide says at once', (width) => {
  const enterprise = '/admin/enterprise-user-manage/invite/get-invite-info-by-invite-key'
  test.each([
    ['that a link without a key is void', '', {}, /link expired/],
    ['that a link has expired', 'inviteKey=k', { [INFO]: { resultCode: '102' } }, /link expired/],
    ['that a refused link is void', 'inviteKey=k', { [INFO]: new Refusal('No') }, /link expired/],
    ['that the person has joined', 'inviteKey=k', { [INFO]: { resultCode: '001' } }, /already joined/],
    [
      'which workspace they have joined',
      'inviteKey=k&inviteType=enterprise',
      { [enterprise]: { resultCode: '000', deptName: 'Finance' } },
      /^Finance$/,
    ],
  ])('%s', async (_, query, answers, text) => {
    await show(query, answers, width)
    await expect.element(page.getByText(text)).toBeVisible()
  })
})

test('joins once with the account that is signed in', async () => {
  const asked = await show('inviteKey=k', {
    [INFO]: open,
    [ACCEPT]: { resultCode: '000' },
    '/rpa-auth/login-status': true,
    '/rpa-auth/user/info': { name: 'Bob', phone: '138' },
  })
  await expect.element(page.getByRole('textbox').first()).toHaveValue('Bob')
  await page.getByRole('button', { name: /Confirm/ }).click()
  await expect.element(page.getByText('Joined successfully')).toBeVisible()
  await expect.element(page.getByText('Sales')).toBeVisible()
  expect(asked.filter((path) => path === ACCEPT)).toHaveLength(1)
})

test('asks for the sign-in in a narrow window only after the invitation is accepted', async () => {
  await show('inviteKey=k', { [INFO]: open }, 400)
  await page.getByRole('button', { name: 'Accept Invitation' }).click()
  await expect.element(page.getByRole('button', { name: /and Join/i })).toBeVisible()
})
