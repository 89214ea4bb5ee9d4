/*
 * Tests the dialogs for the parameters of a robot, and how saved descriptions are merged into
 * them. Several tests keep the `answers` object and change it while the page is open, so that the
 * next request gets a different answer. This imitates a successful second attempt or a value that
 * was changed on the server in the meantime.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { Refusal } from '@/account/fake-service'
import { useUserStore } from '@/account/user-store'
import type { ProcessParameter } from '@/api/console/params'
import { getOpenModals } from '@/foundation/page/modals'
import { storeAndReportPageWork } from '@/foundation/page/unsaved-work'
import { showTestPage } from '@/account/test-page'
import { applySavedDescriptions } from './parameter-lists'
import { mcpConfigModal, robotConfigTaskModal } from './parameter-modals'

const ALL = '/api/robot/param/all'
const UPSERT = '/api/rpa-openapi/workflows/upsert'
const ok = () => page.getByRole('button', { name: 'OK' })

/**
 * The id equals the name, so tests can compare parameters by their names. `fields` is spread last
 * and overrides the defaults, but the order of the keys stays the same.
 */
function parameter(varName: string, fields: Partial<ProcessParameter> = {}): ProcessParameter {
  const empty = { varType: 'Str', varValue: '', varDescribe: '' }
  return { id: varName, robotId: '7', varName, varDirection: 0, ...empty, ...fields }
}

test("if the parameters of a robot can't be loaded, the OK button of the parameter dialog is disabled", async () => {
  const answers: Record<string, unknown> = { [ALL]: new Refusal('Busy'), '/api/robot/atom-new/tree': '{}' }
  const sent = await showTestPage(answers)
  // The robot still has `city`, but no longer has `gone`. The stored value of `city` differs from
  // the robot's own value, `Hefei`, so the test can tell which one is used.
  const kept = [parameter('city', { varValue: 'Wuhan' }), parameter('gone')]
  const answer = robotConfigTaskModal.open({ robotId: '7', mode: 'CRONTAB', params: kept })
  await expect.element(page.getByRole('button', { name: 'Try again' })).toBeVisible()
  await expect.element(ok()).toBeDisabled()

  const total = parameter('total', { varDirection: 1 })
  answers[ALL] = [parameter('city', { varValue: 'Hefei' }), total]
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByText('Wuhan')).toBeVisible()
  // The output `total` is not shown to the user, but the result of the dialog must still contain
  // it.
  await expect.element(page.getByText('total')).not.toBeInTheDocument()
  await ok().click()
  // `kept[0]` is `city` with the stored value `Wuhan`. The parameter `gone` is dropped, because
  // the robot doesn't have it any more.
  expect(await answer).toEqual([kept[0], total])
  expect(sent('/api/robot/param/saveUserParam')).toEqual([])
})

test('if the session expires, typed parameter values of a robot are restored, except for passwords', async () => {
  // Each parameter stands for one case: the user changes `city`, leaves `street` as it is, and
  // changes the password `key`.
  const stored = [
    parameter('city', { varValue: 'Wuhan' }),
    parameter('street', { varValue: 'Old' }),
    parameter('key', { varType: 'Password', varValue: 'hunter1' }),
  ]
  const answers: Record<string, unknown> = { [ALL]: stored, '/api/robot/atom-new/tree': '{}' }
  await showTestPage(answers)
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  const value = (name: string) => page.getByRole('textbox', { name })
  void robotConfigTaskModal.open({ robotId: '7' })
  await value('key').fill('hunter2')
  await value('city').fill('Hefei')
  // The click takes the focus away from the `city` field before the input is stored.
  await page.getByText('Parameter Configuration').click()
  expect(storeAndReportPageWork()).toContain('may be missing')
  expect(JSON.stringify(sessionStorage)).toContain('Hefei')
  // The pattern matches both the old password `hunter1` and the typed one, `hunter2`. Neither may
  // be stored.
  expect(JSON.stringify(sessionStorage)).not.toMatch(/hunter/)

  // The dialogs are removed without a click on their buttons, as if the page had gone away. The
  // loop runs over a copy, so removing a dialog can't disturb it.
  for (const modal of [...getOpenModals()]) modal.remove()
  await expect.element(value('city')).not.toBeInTheDocument()
  answers[ALL] = stored.map((entry) => (entry.id === 'street' ? { ...entry, varValue: 'New' } : entry))
  void robotConfigTaskModal.open({ robotId: '7' })
  await expect.element(value('city')).toHaveTextContent('Hefei')
  // The user didn't edit `street`, so the new value from the server wins over the one shown
  // before.
  await expect.element(value('street')).toHaveTextContent('New')
  // The typed password is lost, and the field shows the value from the server again.
  await expect.element(value('key')).toHaveTextContent('hunter1')
})

test('a robot can be saved as an MCP tool only if every parameter has a description', async () => {
  const workflow = { name: 'Orders', english_name: 'orders', description: 'Sums', version: '1', status: 1 }
  const answers: Record<string, unknown> = {
    '/api/rpa-openapi/workflows/get/7': { workflow: { ...workflow, parameters: null } },
    [ALL]: new Refusal('Busy'),
  }
  const sent = await showTestPage(answers)
  const closed = mcpConfigModal.open({ record: { robotId: '7', version: 3 } })
  await expect.element(page.getByRole('button', { name: 'Try again' })).toBeVisible()
  await expect.element(ok()).toBeDisabled()

  answers[ALL] = [parameter('city')]
  await page.getByRole('button', { name: 'Try again' }).click()
  await ok().click()
  // `city` has no description yet, so the first click on OK must not save anything. The single
  // request expected at the end confirms this.
  await expect.element(page.getByText('Please check the input')).toBeVisible()
  await page.getByRole('textbox', { name: 'city' }).fill('Where')
  await ok().click()
  await closed
  // The parameters are sent as JSON text, so the order of their keys matters in this comparison.
  // The number 3 from the record must arrive as the text `3` and replace the version `1` of the
  // saved workflow.
  const parameters = JSON.stringify([parameter('city', { varDescribe: 'Where' })])
  expect(sent(UPSERT)).toEqual([{ ...workflow, project_id: '7', version: '3', parameters }])
})

test('a robot without a version is saved as an MCP tool with an empty version', async () => {
  const sent = await showTestPage({ '/api/rpa-openapi/workflows/get/7': {}, [ALL]: [] })
  const closed = mcpConfigModal.open({ record: { robotId: '7' } })
  await ok().click()
  await closed
  // The missing version must become an empty text, not the text `undefined`.
  expect(sent(UPSERT)).toMatchObject([{ version: '' }])
})

// The ids are compared by position. The second case has the same ids in another order, and in the
// third the first two ids match but the lengths differ. Both must fall back to the current
// descriptions.
test.each([
  ['equal parameters', ['a', 'b'], 'saved'],
  ['a different order', ['b', 'a'], 'current'],
  ['an additional parameter', ['a', 'b', 'c'], 'current'],
])(
  'applySavedDescriptions uses the saved descriptions only if the parameters are unchanged: %s',
  (_, names, expected) => {
    const saved = ['a', 'b'].map((name) => parameter(name, { varDescribe: 'saved' }))
    const current = names.map((name) => parameter(name, { varDescribe: 'current' }))
    expect(applySavedDescriptions(saved, current).map(({ varDescribe }) => varDescribe)).toEqual(
      names.map(() => expected),
    )
  },
)
