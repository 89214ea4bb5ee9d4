/*
 * Browser tests for the list of the user's reusable components, the dialog that creates one and
 * the drawer that publishes one. Each test passes `showTestPage` a map from request path to
 * answer, works the page by role and text, and then compares the request bodies that `sent`
 * returns for a path. Dialogs are opened without awaiting them, because their promise settles when
 * they close.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { Refusal } from '@/account/fake-service'
import { createDeferred } from '@/foundation/helpers/promises'
import { getOpenModals } from '@/foundation/page/modals'
import { useRoutePush } from '@/foundation/page/navigation'
import { showTestPage } from '@/account/test-page'
import { createReusableComponent } from './component-actions'
import { componentPublishDrawer } from './component-drawers'
import MyCreatedComponent from './MyCreatedComponent.vue'

// With `spy: true` the module keeps its real functions and merely records their calls, so the
// first test can replace `useRoutePush` while the other tests keep the real one.
vi.mock('@/foundation/page/navigation', { spy: true })

const path = (name: string) => `/api/robot/component${name}`
const button = (name: string) => page.getByRole('button', { name })

test('a double click opens a reusable component in the editor even if its Edit button is disabled', async () => {
  const push = vi.mocked(useRoutePush).mockClear().mockImplementation(vi.fn())
  // `Closed` has `editEnable: 0`, the case with the disabled Edit button. `Mine` has no
  // `editEnable` at all and version 0, which must arrive as `projectVersion: 0` and not get lost
  // as a falsy value.
  const records = [
    { componentId: '1', name: 'Closed', version: 1, editEnable: 0 },
    { componentId: '2', name: 'Mine', version: 0 },
  ]
  await showTestPage({ [path('/page-list')]: { records, total: 2 } }, () => h(MyCreatedComponent))
  for (const { name } of records) await page.getByRole('table').getByText(name).dblClick()
  const query = { projectId: '2', projectName: 'Mine', projectVersion: 0, type: 'component' }
  // `toMatchObject` ignores extra properties but compares the array length, so each double click
  // must navigate exactly once.
  expect(push.mock.calls).toMatchObject([
    [{ query: { projectId: '1', projectName: 'Closed' } }],
    [{ name: 'arrange', query }],
  ])
})

test('if the name of a new reusable component is taken, the dialog shows an error and creates nothing', async () => {
  const sent = await showTestPage({
    [path('/create-name')]: 'Taken',
    [path('/check-name')]: ({ name }: { name: string }) => name === 'Taken',
    [path('/create')]: new Refusal('No room'),
  })
  // Awaiting here would block the test, since the promise settles after the dialog has been filled
  // in below.
  const closed = createReusableComponent()
  await expect.element(page.getByRole('textbox')).toHaveValue('Taken')
  await button('OK').click()
  await expect.element(page.getByText('Component Name Already Exists')).toBeVisible()
  await page.getByRole('textbox').fill(' Free')
  await userEvent.keyboard('{Enter}')
  await closed
  // A single request shows that the click on OK with `Taken` created nothing. The leading space is
  // sent as typed. `closed` has resolved although the server refused this request with `No room`.
  expect(sent(path('/create'))).toEqual([{ componentName: ' Free' }])
  expect(sent(path('/check-name'))[0]).toEqual({ name: 'Taken' })
})

test('if the user double-clicks Confirm, the reusable component is published only once', async () => {
  // Left pending so that the second click and the click on Close both happen while the request to
  // publish is still running.
  const created = createDeferred<boolean>()
  const answers: Record<string, unknown> = {
    [path('/info')]: { name: 'Tax', introduction: null, icon: '' },
    [path('-version/next-version')]: new Refusal('Busy'),
    [path('-version/create')]: created.promise,
  }
  const sent = await showTestPage(answers)
  const onRefresh = vi.fn()
  const closed = componentPublishDrawer.open({ componentId: '1', onRefresh })
  await expect.element(page.getByText('Busy')).toBeVisible()
  await expect.element(button('Confirm')).toBeDisabled()
  // The answers are looked up at each request, so changing the map now makes the retry succeed
  // with version 3.
  answers[path('-version/next-version')] = 3
  await button('Try again').click()
  await button('Confirm').dblClick()
  const onClosed = vi.fn()
  void closed.then(onClosed)
  await button('Close').click()
  // The drawer must stay open until the server has answered, even though the user clicked Close.
  expect(onClosed).not.toHaveBeenCalled()
  created.resolve(true)
  await closed
  // One entry means that the second click sent nothing. The missing introduction (`null`) is sent
  // as an empty string, and the empty icon is replaced by `avatar-comp-1`.
  expect(sent(path('-version/create'))).toEqual([
    { name: 'Tax', introduction: '', icon: 'avatar-comp-1', nextVersion: 3, componentId: '1' },
  ])
  expect(onRefresh).toHaveBeenCalledExactlyOnceWith('Tax')
})

// The second value lists the `visible` flag of each modal that is still open: `[]` after the
// drawer has closed, `[true]` if it stays.
test.each([
  ['', []],
  ['Counts in euros', [true]],
])(
  'the Escape key closes the drawer for publishing only if the user has typed nothing: "%s"',
  async (text, open) => {
    await showTestPage({ [path('/info')]: { name: 'Tax' }, [path('-version/next-version')]: 3 })
    void componentPublishDrawer.open({ componentId: '1', onRefresh: vi.fn() })
    const log = page.getByLabelText('Update Log')
    await log.click()
    await userEvent.keyboard(`${text}{Escape}`)
    await expect.poll(() => getOpenModals().map(({ visible }) => visible)).toEqual(open)
  },
)
