import { openFakeRobot } from '@/automation/project/fake-robot'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import ProjectTitle from './ProjectTitle.vue'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }), useRouter: () => ({ replace: vi.fn() }) }))

test.each([
  ['{Enter}', 'Robot', []],
  ['New{Escape}', 'Robot', []],
  ['New{Enter}', 'New', ['Rename successful']],
])('typing %s over the name says no more than what was done', async (keys, name, said) => {
  const { toasts } = await openFakeRobot(
    { main: [] },
    { '/api/robot/robot-design/design-name-dup': true, '/api/robot/robot-design/rename': true },
  )
  render(ProjectTitle)
  await page.getByRole('button', { name: 'Rename' }).click()
  await userEvent.keyboard(keys)
  await expect.element(page.getByRole('heading', { name })).toBeVisible()
  expect(toasts).toEqual(said)
})
