import { describe, expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import { installFakeServer, Refusal } from '../fake-service'
import InvitePage from './InvitePage.vue'

const INFO = '/robot/market-invite/get-invite-info-by-invite-key'
const ACCEPT = '/robot/market-invite/accept-invite'
const openInvitation = { resultCode: '100', marketName: 'Sales', inviterName: 'Ann' }

async function openPage(query: string, answers: Record<string, unknown>, width = 1280) {
  await page.viewport(width, 750)
  const requestedPaths = installFakeServer(answers)
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/', component: InvitePage }],
  })
  await router.push(`/?${query}`)
  render(RouterView, { global: { plugins: [router] } })
  return requestedPaths
}

describe.each([1280, 400])('if the window is %i pixels wide', (width) => {
  const enterprise = '/admin/enterprise-user-manage/invite/get-invite-info-by-invite-key'
  test.each([
    ['"link expired" if the URL contains no key', '', {}, /link expired/],
    [
      '"link expired" if the invitation has expired',
      'inviteKey=k',
      { [INFO]: { resultCode: '102' } },
      /link expired/,
    ],
    [
      '"link expired" if the server returns an error',
      'inviteKey=k',
      { [INFO]: new Refusal('No') },
      /link expired/,
    ],
    [
      '"already joined" if the user has already joined',
      'inviteKey=k',
      { [INFO]: { resultCode: '001' } },
      /already joined/,
    ],
    [
      'the name of the workspace that the user has joined',
      'inviteKey=k&inviteType=enterprise',
      { [enterprise]: { resultCode: '000', deptName: 'Finance' } },
      /^Finance$/,
    ],
  ])(
    'if an invitation is invalid or already accepted, the page shows %s',
    async (_, query, answers, text) => {
      await openPage(query, answers, width)
      await expect.element(page.getByText(text)).toBeVisible()
    },
  )
})

test('if a signed-in user accepts an invitation, the page sends one request to join', async () => {
  const requestedPaths = await openPage('inviteKey=k', {
    [INFO]: openInvitation,
    [ACCEPT]: { resultCode: '000' },
    '/rpa-auth/login-status': true,
    '/rpa-auth/user/info': { name: 'Bob', phone: '138' },
  })
  await expect.element(page.getByRole('textbox').first()).toHaveValue('Bob')
  await page.getByRole('button', { name: /Confirm/ }).click()
  await expect.element(page.getByText('Joined successfully')).toBeVisible()
  await expect.element(page.getByText('Sales')).toBeVisible()
  expect(requestedPaths.filter((path) => path === ACCEPT)).toHaveLength(1)
})

test('if the user accepts an invitation in a narrow window, the sign-in form appears', async () => {
  await openPage('inviteKey=k', { [INFO]: openInvitation }, 400)
  await page.getByRole('button', { name: 'Accept Invitation' }).click()
  await expect.element(page.getByRole('button', { name: /and Join/i })).toBeVisible()
})
