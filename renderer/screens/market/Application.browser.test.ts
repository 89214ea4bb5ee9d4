/*
 * Runs the page with the user's requests in a browser against canned answers, and checks that
 * revoking a pending request sends its id and fetches the list a second time.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import Application from './Application.vue'
import { showMarketPage } from './test-market'

const LIST = '/api/robot/application/my-application-page-list'
const CANCEL = '/api/robot/application/my-application-cancel'

test('if the user revokes a request that awaits approval, the list of requests is loaded again', async () => {
  const records = [
    { id: '1', robotName: 'Waiting', status: 'pending', auditOpinion: 'Hidden' },
    { id: '2', robotName: 'Refused', status: 'rejected', auditOpinion: 'Too risky' },
  ]
  const sent = await showMarketPage(Application, { [LIST]: { records, total: 2 }, [CANCEL]: true })
  await expect.element(page.getByText('Too risky')).toBeVisible()
  // Both records have an opinion from the auditor, but the page displays it for the rejected one,
  // not for the pending one.
  expect(page.getByText('Hidden').query()).toBeNull()
  await page.getByRole('button', { name: 'Revoke' }).click()
  await page.getByRole('button', { name: 'OK', exact: true }).click()
  await vi.waitFor(() => expect(sent(LIST)).toHaveLength(2))
  expect(sent(CANCEL)).toEqual([{ id: '1' }])
})
