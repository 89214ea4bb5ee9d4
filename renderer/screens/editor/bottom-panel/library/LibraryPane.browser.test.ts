/*
 * Checks that the list of screen elements offers a retry after a failed request, and displays the
 * groups once the retry succeeds.
 */
import { useElementsStore } from '@/automation/elements/elements-store'
import { openFakeRobot } from '@/automation/project/fake-robot'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { defineComponent, h } from 'vue'
import ElementManager from './ElementManager.vue'
import { createLibraryTabState } from './library-tab-state'

const ALL = '/api/robot/element/all'

test("if the list of screen elements can't be loaded, the user can load the list again with a button", async () => {
  const { answers } = await openFakeRobot({ main: [] }, { [ALL]: new Error('Down') })
  // Resolves even though the request fails, so the pane is rendered when the failure is already
  // known.
  await useElementsStore().load()
  render(
    defineComponent(() => {
      // Created in `setup`, because the state registers a page event listener that belongs to a
      // component.
      const view = createLibraryTabState('common')
      return () => h(ElementManager, { modelValue: view })
    }),
  )
  await expect.element(page.getByText('This could not be loaded')).toBeVisible()

  // Replaces the answer for the same path, so the request sent by the button succeeds.
  answers[ALL] = [{ id: 'g', name: 'Chrome', elements: [{ id: 'a', name: 'Send', elementData: '{}' }] }]
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByText('Chrome')).toBeVisible()
})
