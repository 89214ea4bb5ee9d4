import { Refusal } from '@/account/fake-service'
import type { GlobalVariable } from '@/api/console/globals'
import type { ProcessParameter } from '@/api/console/params'
import { useParameterStore } from '@/automation/project/document/parameter-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { useVariableStore } from '@/automation/project/document/variable-store'
import { createNode, openFakeRobot } from '@/automation/project/fake-robot'
import { expect, test } from 'vitest'
import { createParameterRow } from './parameter-row'

const noAnswer = new Error('Down')

/**
 * Simulates a server that rejects duplicate names. It stores the first new entry, but its response is lost.
 */
function takesNames<Row extends { varName: string }>(rows: Row[]) {
  let isLost = true
  return (row: Row) => {
    if (rows.some(({ varName }) => varName === row.varName)) return new Refusal('Taken')
    const id = String(rows.push(row))
    Object.assign(row, { id, globalId: id })
    if (!isLost) return id
    isLost = false
    return noAnswer
  }
}

test.each([
  ['global variable', () => useVariableStore().addGlobalVariableList()],
  ['parameter', () => useParameterStore().createParameter()],
])('after a new %s whose answer was lost, another one can be added', async (_, add) => {
  const globals: GlobalVariable[] = []
  const parameters: ProcessParameter[] = []
  await openFakeRobot(
    { main: [] },
    {
      '/api/robot/global/all': () => [...globals],
      '/api/robot/global/create': takesNames(globals),
      '/api/robot/param/all': () => [...parameters],
      '/api/robot/param/add': takesNames(parameters),
    },
  )
  await useVariableStore().load()
  await expect(add()).rejects.toThrow()
  expect((await add())?.varName).toMatch(/variable_1$/)
})

const rate: ProcessParameter = {
  id: '1',
  robotId: 'robot',
  processId: 'main',
  varName: 'rate',
  varDirection: 0,
  varType: 'Str',
  varDescribe: '',
  varValue: '',
}

test.each([
  ['at once where it was stored', true],
  ['with the next save where it was not', false],
])("a parameter's new name whose answer was lost reaches the flow %s", async (_, isDone) => {
  let held = rate
  const { answers, storedNodes } = await openFakeRobot(
    { main: [createNode('Common.print', [{ type: 'p_var', value: 'rate' }])] },
    {
      '/api/robot/param/all': () => [held],
      '/api/robot/param/update': (sent: ProcessParameter) => {
        if (isDone) held = sent
        return noAnswer
      },
    },
  )
  const row = createParameterRow(rate, () => false)
  row.typedName.value = 'ratio'
  row.rename()
  if (!isDone) {
    await expect(useSavingStore().saveProject()).rejects.toThrow()
    answers['/api/robot/param/update'] = null
    row.saveNow()
  }
  await useSavingStore().saveProject()
  expect([row.typedName.value, storedNodes()[0]?.inputList?.[0]?.value]).toEqual([
    'ratio',
    [{ type: 'p_var', value: 'ratio' }],
  ])
})

test("a global variable's new name whose answer was lost reaches the flow", async () => {
  const use = (name: string) => [{ type: 'g_var', value: `gv['${name}']` }]
  let held: GlobalVariable = {
    robotId: 'robot',
    globalId: '1',
    varName: 'rate',
    varType: 'Str',
    varValue: '',
    varDescribe: '',
  }
  const { storedNodes } = await openFakeRobot(
    { main: [createNode('Common.print', use('rate'))] },
    {
      '/api/robot/global/all': () => [held],
      '/api/robot/global/save': (sent: GlobalVariable) => {
        held = sent
        return noAnswer
      },
    },
  )
  const variables = useVariableStore()
  await variables.load()
  await variables.saveGlobalVariableList({ ...held, varName: 'ratio' })
  await useSavingStore().saveProject()
  expect(storedNodes()[0]?.inputList?.[0]?.value).toEqual(use('ratio'))
})
