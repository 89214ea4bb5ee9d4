/*
 * Tests renaming a robot through the title in the toolbar, in a browser and against a fake server.
 * The routes passed to `openFakeRobot` decide whether the name check and the renaming succeed,
 * fail or take time, and `toasts` collects the messages shown. The tests cover keyboard input,
 * publishing during a rename, a refusal that arrives after the robot was closed, and a failed name
 * check for a component.
 */
import { Refusal } from '@/account/fake-service'
import { useUserStore } from '@/account/user-store'
import { openProject } from '@/automation/project/document/open-project'
import { openFakeRobot } from '@/automation/project/fake-robot'
import { createDeferred } from '@/foundation/helpers/promises'
import { publishRobot } from '@/screens/robots/publish/publish-robot'
import { delay } from 'es-toolkit'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { saveAndPublishRobot } from '../commands/saving-commands'
import ProjectTitle from './ProjectTitle.vue'

vi.mock('@/screens/robots/publish/publish-robot', () => ({ publishRobot: vi.fn() }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }), useRouter: () => ({ replace: vi.fn() }) }))

// Enter without typing and Escape after typing both keep `Robot` and show no message. Only a
// changed name that is confirmed leads to a rename.
test.each([
  ['{Enter}', 'Robot', []],
  ['New{Escape}', 'Robot', []],
  ['New{Enter}', 'New', ['Rename successful']],
])(
  "if the user types %j into the name field, the robot's name is %j and these messages appear: %j",
  async (keys, name, expectedMessages) => {
    const { toasts } = await openFakeRobot(
      { main: [] },
      { '/api/robot/robot-design/design-name-dup': true, '/api/robot/robot-design/rename': true },
    )
    render(ProjectTitle)
    await page.getByRole('button', { name: 'Rename' }).click()
    await userEvent.keyboard(keys)
    await expect.element(page.getByRole('heading', { name })).toBeVisible()
    expect(toasts).toEqual(expectedMessages)
  },
)

test('if a new robot name is still being saved, publishing the robot waits and then uses the new name', async () => {
  const { process } = await openFakeRobot(
    { main: [] },
    {
      '/api/robot/robot-design/design-name-dup': true,
      '/api/robot/robot-design/rename': () => delay(200),
    },
  )
  const publishedNames: string[] = []
  // Records the name at the moment `publishRobot` is called. The rename takes 200 ms, so
  // publishing without waiting for it would record `Robot` instead of `New`.
  vi.mocked(publishRobot).mockImplementation(async () => void publishedNames.push(process.project.name))
  render(() => [h(ProjectTitle), h('button', { onClick: saveAndPublishRobot }, 'Release')])
  await page.getByRole('button', { name: 'Rename' }).click()
  // Enter is left out on purpose: the click on the other button has to be enough to submit the
  // typed name.
  await userEvent.keyboard('New')
  await page.getByRole('button', { name: 'Release' }).click()
  await expect.poll(() => publishedNames).toEqual(['New'])
})

test('if renaming fails after the robot was closed, reopening the robot shows the typed name again', async () => {
  // Holds back the answer of the name check until the first robot is closed and another one is
  // open.
  const refusal = createDeferred<Refusal>()
  const { toasts } = await openFakeRobot(
    { main: [] },
    { '/api/robot/robot-design/design-name-dup': refusal.promise },
  )
  useUserStore().currentUserInfo = { name: 'Ann', loginName: 'ann', phone: '1' }
  const title = await render(ProjectTitle)
  await page.getByRole('button', { name: 'Rename' }).click()
  await userEvent.keyboard('Taken')
  await title.unmount()
  await openProject({ id: 'other', name: 'Taken', version: 0 })
  // The deferred is resolved with a `Refusal`, not rejected, because the fake server takes a
  // refusal as the value of a route.
  refusal.resolve(new Refusal('Taken'))
  await expect.poll(() => toasts).toContainEqual(expect.stringContaining('kept'))

  const other = await render(ProjectTitle)
  // The late refusal belongs to the first robot, so the title of the other robot must still be a
  // heading and not a text field.
  await expect.element(page.getByRole('heading', { name: 'Taken' })).toBeVisible()
  await other.unmount()
  await openProject({ id: 'robot', name: 'Robot', version: 0 })
  render(ProjectTitle)
  await expect.element(page.getByRole('textbox')).toHaveValue('Taken')
  await userEvent.keyboard('{Escape}')
})

test("if the server can't check the new name of a reusable component, an error message appears", async () => {
  const { toasts, process } = await openFakeRobot(
    { main: [] },
    { '/api/robot/component/check-name': new Error('Down') },
  )
  // Turns the open robot into a component, so that its name is checked through the component
  // route, which fails here.
  process.setProject({ ...process.project, isComponent: true })
  render(ProjectTitle)
  await page.getByRole('button', { name: 'Rename' }).click()
  await userEvent.keyboard('New{Enter}')
  await expect.poll(() => toasts).toEqual(['The name could not be checked. Please try again.'])
  await userEvent.keyboard('{Escape}')
})
