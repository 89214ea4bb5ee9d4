/*
 * Tests the name dialogs and the two robot lists in a browser with fake answers. Each test passes
 * the answers by path to `showTestPage`, operates the page like a user and then reads the request
 * bodies with `sent(path)`. An answer can be a plain value, a promise that the test controls, or a
 * `Refusal`, whose message the page shows as an error.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { Refusal } from '@/account/fake-service'
import { createDeferred } from '@/foundation/helpers/promises'
import { showTestPage } from '@/account/test-page'
import { createRobot, renameRobot } from './design-actions'
import DesignRobotList from './DesignRobotList.vue'
import RobotManagement from './RobotManagement.vue'

const design = (name: string) => `/api/robot/robot-design/${name}`
const robot = { robotId: '7', robotName: 'Orders', updateTime: '', version: 2, latestVersion: 2 }
const ok = () => page.getByRole('button', { name: 'OK' })

test('if the server proposes a name for a new robot too late, the name typed by the user is kept', async () => {
  // The proposal stays pending until the test resolves it, so the user can type a name before it
  // arrives.
  const proposal = createDeferred<string>()
  const sent = await showTestPage({
    [design('create-name')]: proposal.promise,
    [design('create')]: new Refusal('The name is taken'),
  })
  void createRobot()
  await page.getByRole('textbox').fill('Mine')
  proposal.resolve('Application 1')
  await ok().click()
  // The refusal keeps the dialog open. Only therefore can the last line check that the text box
  // still contains `Mine` and not the proposal.
  await expect.element(page.getByText('The name is taken')).toBeVisible()
  expect(sent(design('create'))).toEqual([{ name: 'Mine' }])
  await expect.element(page.getByRole('textbox')).toHaveValue('Mine')
})

test('if the new name of a robot is empty or already taken, the robot is not renamed', async () => {
  const sent = await showTestPage({ [design('design-name-dup')]: new Refusal('Taken') })
  const onDone = vi.fn()
  void renameRobot(robot, onDone)
  await expect.element(page.getByRole('textbox')).toHaveValue('Orders')
  await page.getByRole('textbox').fill('')
  await ok().click()
  await expect.element(page.getByText('Please enter Name')).toBeVisible()
  await page.getByRole('textbox').fill('Other')
  await ok().click()
  await expect.element(page.getByText('Taken', { exact: true })).toBeVisible()
  // The list contains only `Other`. The empty name was thus stopped in the dialog, before any
  // request.
  expect(sent(design('design-name-dup'))).toEqual([{ robotId: '7', newName: 'Other' }])
  expect(sent(design('rename'))).toEqual([])
  expect(onDone).not.toHaveBeenCalled()
})

// The server names task `a` twice, because a task can refer to the robot more than once. The ids
// a, b, a must be sent as `a,b`.
test('if the user deletes a robot, the request also contains the scheduled tasks that use the robot', async () => {
  const task = (taskId: string) => ({ taskId, taskName: 'Daily', robotNames: ['Orders'] })
  const sent = await showTestPage(
    {
      [design('design-list')]: { records: [robot], total: 1 },
      [design('delete-robot-res')]: {
        robotId: '7',
        situation: 3,
        taskReferInfoList: ['a', 'b', 'a'].map(task),
      },
    },
    () => h(DesignRobotList, { dataSource: 'market' }),
  )
  await page.getByRole('button', { name: 'Operate' }).click()
  await page.getByRole('menuitem', { name: 'Delete' }).click()
  await expect.element(page.getByText(/scheduled tasks such as Daily/)).toBeVisible()
  await page.getByRole('button', { name: 'View application reference list' }).click()
  const references = page.getByRole('dialog').filter({ hasText: 'Orders' })
  await expect.element(references).toBeVisible()
  // The list of references lies on top of the confirmation. Closing it must leave the confirmation
  // open, because the next click needs its OK button.
  await references.getByRole('button', { name: 'Close' }).click()
  await ok().click()
  // The second request shows that the list was loaded again after the deletion. The test polls
  // because this happens some time after the click.
  await expect.poll(() => sent(design('design-list'))).toMatchObject(Array(2).fill({ dataSource: 'market' }))
  expect(sent(design('delete-robot'))).toEqual([{ robotId: '7', situation: 3, taskIds: 'a,b' }])
  // The notification is only sent if the deletion affects at least one task, as it does here.
  expect(sent('/trigger/task/notify')).toEqual([{ event: 'normal' }])
})

test('while one robot is being updated, the user can start the update of another robot', async () => {
  const PULL = '/api/robot/robot-execute/update/pull'
  const records = ['7', '8'].map((id) => ({ ...robot, robotId: id, resourceId: id, updateStatus: 1 }))
  const sent = await showTestPage(
    {
      '/api/robot/robot-execute/execute-list': { records, total: 2 },
      [PULL]: createDeferred().promise,
    },
    () => h(RobotManagement),
  )
  const badges = page.getByRole('button', { name: 'Update Available' })
  // The update of robot 7 never finishes, because its answer stays pending. The second click on
  // its badge must not send another request, while robot 8 must still get its own: the expected
  // ids are 7 and 8, not 7, 7 and 8.
  await badges.first().dblClick()
  await badges.last().click()
  expect(sent(PULL)).toEqual([{ robotId: '7' }, { robotId: '8' }])
})

test('if the user has no permission for a robot, the Run button only shows a message', async () => {
  const expired = { ...robot, resourceId: '7', sourceName: '部署', usePermission: 0, updateStatus: 1 }
  const sent = await showTestPage(
    { '/api/robot/robot-execute/execute-list': { records: [expired], total: 1 } },
    () => h(RobotManagement),
  )
  await page.getByRole('button', { name: 'Run' }).click()
  await expect.element(page.getByText(/Insufficient permission/)).toBeVisible()
  // The button in the first cell starts the update. It must still work without the permission to
  // run the robot.
  await page.getByRole('cell').first().getByRole('button').click()
  await expect.element(page.getByText('Updated successfully')).toBeVisible()
  expect(sent('/api/robot/robot-execute/update/pull')).toEqual([{ robotId: '7' }])
  expect(sent('/scheduler/executor/run')).toEqual([])
})
