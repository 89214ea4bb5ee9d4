/*
 * Checks that both lists report a failed load and recover after a retry. One test runs for both;
 * `rate` locates the entry in the way each list displays it.
 */
import { openFakeRobot } from '@/automation/project/fake-robot'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { defineComponent, h } from 'vue'
import { useConfigParamsState } from './config-params'
import VariablePanel from './VariablePanel.vue'

/**
 * The parameter list injects the tab state, so this wrapper calls `useConfigParamsState` in its
 * setup to provide it.
 */
const ParameterTab = defineComponent(() => {
  const { config } = useConfigParamsState()
  return () => h(config.value.component, { height: 250 })
})

test.each([
  ['global variables', '/api/robot/global/all', VariablePanel, () => page.getByTitle('rate')],
  [
    'parameters',
    '/api/robot/param/all',
    ParameterTab,
    () => page.getByRole('textbox', { name: 'Parameter Name' }),
  ],
])(
  "if the list of %s can't be loaded, an error and a button to try again are displayed",
  async (_, path, List, rate) => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    const { answers } = await openFakeRobot({ main: [] }, { [path]: new Error('Down') })
    render(List)
    await expect.element(page.getByText('This could not be loaded')).toBeVisible()
    // A failed load must not look like an empty list.
    expect(page.getByText(/No data/).query()).toBeNull()

    // The entry has both `id` and `globalId`, so it serves either list.
    answers[path] = [
      { id: '1', globalId: '1', varName: 'rate', varType: 'Str', varValue: '', varDirection: 0 },
    ]
    await page.getByRole('button', { name: 'Try again' }).click()
    await expect.element(rate()).toBeVisible()
  },
)
