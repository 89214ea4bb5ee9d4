import { createNode, openFakeRobot } from '@/automation/project/fake-robot'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { parameterTabStateKey, createParameterTabState } from './config-params-state'
import Manager from './Manager.vue'

test('findQuoted finds all actions that use a parameter, also inside expressions and tables', async () => {
  const using = (type: string, value: string) => createNode('Common.print', [{ type, value }])
  const table = [{ varName: 'sum', varValue: { rpa: 'special', value: [{ type: 'p_var', value: 'rate' }] } }]
  await openFakeRobot({
    main: [
      using('p_var', 'rate'),
      using('other', 'rate'),
      using('p_var', 'rate[0]'),
      using('p_var', 'rates'),
      using('python', 'rate * 2'),
      createNode('Script.process', table),
    ],
  })
  const { findQuoted, quotedData } = createParameterTabState()
  findQuoted('rate')
  expect(quotedData.value?.items[0]?.atoms.map(({ line }) => line)).toEqual([1, 3, 5, 6])
})

test('if the user saves while renaming a parameter, the stored flow already uses the new name', async () => {
  const rate = { id: '1', varName: 'rate', varType: 'Str', varValue: '', varDirection: 0 }
  const { storedNodes } = await openFakeRobot(
    { main: [createNode('Common.print', [{ type: 'p_var', value: 'rate' }])] },
    { '/api/robot/param/all': [rate], '/api/robot/param/update': null },
  )
  const provide = { [parameterTabStateKey]: createParameterTabState() }
  render(Manager, { props: { height: 250 }, global: { provide } })
  await page.getByRole('textbox', { name: 'Parameter Name' }).fill('ratio')
  await useSavingStore().saveProject()
  expect(storedNodes()[0]?.inputList?.[0]?.value).toEqual([{ type: 'p_var', value: 'ratio' }])
})
