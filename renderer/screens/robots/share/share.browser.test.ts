/*
 * Runs `shareToMarket` in a browser against faked server answers, which the tests pass to
 * `showTestPage` by path. Where the dialog opens, a test clicks through it, waits for it to close
 * and then compares the requests that were sent.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { Refusal } from '@/account/fake-service'
import { openSelect, showTestPage } from '@/account/test-page'
import type { DesignRobotRecord } from '@/api/console/robots'
import { MARKETS, testMarket } from '@/screens/market/test-market'
import { shareToMarket } from './share-to-market'

const robot: DesignRobotRecord = {
  robotId: '7',
  robotName: 'Orders',
  updateTime: '',
  publishStatus: 'published',
  version: 2,
  latestVersion: 3,
}

// The first row offers a market, so only the status can prevent sharing; in the second, only the
// empty list can.
test.each([
  ['editing', 'Sharing is not supported while editing', [testMarket('12')]],
  ['published', 'No teams available. Please create or join a team first.', []],
] as const)(
  'if a robot with the status "%s" can\'t be shared, this message replaces the share dialog: %s',
  async (publishStatus, text, markets) => {
    await showTestPage({ [MARKETS]: markets })
    await shareToMarket({ ...robot, publishStatus }, vi.fn())
    await expect.element(page.getByText(text)).toBeVisible()
  },
)

test("if the list of categories can't be loaded, the user can still share a robot", async () => {
  const sent = await showTestPage({
    [MARKETS]: [testMarket('12')],
    '/api/robot/classification/list': new Refusal('Busy'),
  })
  // Not awaited yet: the promise stays pending while the dialog is open, so the clicks below would
  // never run.
  const closed = shareToMarket(robot, vi.fn())
  await openSelect(page.getByLabelText('Share to market'))
  await page.getByTitle('Market 12 ID:12').click()
  await page.getByRole('button', { name: 'OK' }).click()
  await closed
  // Expects exactly one request, with an empty category.
  expect(sent('/api/robot/market-resource/share')).toMatchObject([{ marketIdList: ['12'], category: '' }])
})

test('if sharing a robot requires an audit, the client applies for the audit and shares nothing yet', async () => {
  const sent = await showTestPage({
    [MARKETS]: [testMarket('12')],
    '/api/robot/classification/list': [{ id: 5, name: 'Office' }],
    '/api/robot/application/pre-release-check': true,
  })
  const onShared = vi.fn()
  const closed = shareToMarket(robot, onShared)
  await openSelect(page.getByLabelText('Share to market'))
  await page.getByTitle('Market 12 ID:12').click()
  await page.getByText('Share application').click()
  await page.getByRole('switch').click()

  const question = page.getByRole('dialog').filter({ hasText: 'pre-release audit' })
  for (const name of ['Cancel', 'OK']) {
    // The question has an OK button too, so it must be gone before the next line looks for the
    // dialog's button by that name.
    await expect.element(question).not.toBeInTheDocument()
    await page.getByRole('button', { name: 'OK' }).click()
    // Cancel in the first pass must leave the share dialog open, because the second pass presses
    // its OK button again.
    await question.getByRole('button', { name }).click()
  }
  await closed
  // One call over both passes, although the outcome is only an application.
  expect(onShared).toHaveBeenCalledOnce()
  expect(sent('/api/robot/market-resource/share')).toEqual([])
  // A single application results from the two passes. It carries the robot's `version` 2, not its
  // `latestVersion` 3, and category 5 is the id of the faked "Office" entry.
  expect(sent('/api/robot/application/submit-release-application')).toEqual([
    { robotId: '7', appName: 'Orders', robotVersion: 2, marketIdList: ['12'], category: 5, editFlag: 0 },
  ])
})
