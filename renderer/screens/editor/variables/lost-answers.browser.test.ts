/*
 * Simulates requests whose response gets lost and checks that the client and the server still
 * agree on names afterwards. The handlers of the fake server keep their own rows and return
 * `noAnswer`, while the tests use the actual stores and `createParameterRow`. The tests for
 * renaming then save the robot and compare the name in the stored flow.
 */
import { Refusal } from '@/account/fake-service'
import type { GlobalVariable } from '@/api/console/globals'
import type { ProcessParameter } from '@/api/console/params'
import { useParameterStore } from '@/automation/project/document/parameter-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { useVariableStore } from '@/automation/project/document/variable-store'
import { createNode, openFakeRobot } from '@/automation/project/fake-robot'
import { expect, test } from 'vitest'
import { createParameterRow } from './parameter-row'

/**
 * Stands for a server that can't be reached, in contrast to `Refusal`, with which the server
 * rejects a request.
 */
const noAnswer = new Error('Down')

/**
 * Simulates a server that rejects duplicate names. It stores the first new entry, but its response is lost.
 */
function storeUniqueNames<Row extends { varName: string }>(rows: Row[]) {
  let isResponseLost = true
  return (row: Row) => {
    // This check runs before the row is stored, so sending a lost request again with the same name
    // is refused.
    if (rows.some(({ varName }) => varName === row.varName)) return new Refusal('Taken')
    const id = String(rows.push(row))
    // Global variables and parameters use different id fields, so both are set.
    Object.assign(row, { id, globalId: id })
    if (!isResponseLost) return id
    isResponseLost = false
    return noAnswer
  }
}

test.each([
  ['global variable', () => useVariableStore().addGlobalVariableList()],
  ['parameter', () => useParameterStore().createParameter()],
])(
  'if the server stores a new %s but the response is lost, the next attempt uses another name',
  async (_, add) => {
    const globals: GlobalVariable[] = []
    const parameters: ProcessParameter[] = []
    await openFakeRobot(
      { main: [] },
      {
        '/api/robot/global/all': () => [...globals],
        '/api/robot/global/create': storeUniqueNames(globals),
        '/api/robot/param/all': () => [...parameters],
        '/api/robot/param/add': storeUniqueNames(parameters),
      },
    )
    await useVariableStore().load()
    await expect(add()).rejects.toThrow()
    // The first attempt has taken the name without a number on the server, although the client saw
    // a failure. The second attempt succeeds only with a free name, hence the suffix `_1`.
    expect((await add())?.varName).toMatch(/variable_1$/)
  },
)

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
  ['the server has stored the name', true],
  ['the server has not stored the name', false],
])(
  'if the response to renaming a parameter is lost, the saved flow uses the new name (%s)',
  async (_, isStored) => {
    let stored = rate
    const { answers, storedNodes } = await openFakeRobot(
      { main: [createNode('Common.print', [{ type: 'p_var', value: 'rate' }])] },
      {
        '/api/robot/param/all': () => [stored],
        '/api/robot/param/update': (sent: ProcessParameter) => {
          // The response is lost in both cases. The only difference is whether the list contains
          // `ratio` or still `rate` when it is requested again.
          if (isStored) stored = sent
          return noAnswer
        },
      },
    )
    const row = createParameterRow(rate, () => false)
    row.typedName.value = 'ratio'
    row.rename()
    // While the server still has `rate`, saving the robot must fail. The row keeps `ratio` in its
    // draft, which differs from the last saved parameter, so `saveNow` sends it again as soon as
    // updates are answered.
    if (!isStored) {
      await expect(useSavingStore().saveProject()).rejects.toThrow()
      answers['/api/robot/param/update'] = null
      row.saveNow()
    }
    await useSavingStore().saveProject()
    expect([row.typedName.value, storedNodes()[0]?.inputList?.[0]?.value]).toEqual([
      'ratio',
      [{ type: 'p_var', value: 'ratio' }],
    ])
  },
)

test('if the response to renaming a global variable is lost, the saved flow uses the new name', async () => {
  // The name is part of an expression here, such as `gv['rate']`, so renaming must change the text
  // inside the value.
  const use = (name: string) => [{ type: 'g_var', value: `gv['${name}']` }]
  let stored: GlobalVariable = {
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
      '/api/robot/global/all': () => [stored],
      '/api/robot/global/save': (sent: GlobalVariable) => {
        stored = sent
        return noAnswer
      },
    },
  )
  const variables = useVariableStore()
  await variables.load()
  // This call must resolve despite the lost response, because the server has already stored
  // `ratio`.
  await variables.saveGlobalVariableList({ ...stored, varName: 'ratio' })
  await useSavingStore().saveProject()
  expect(storedNodes()[0]?.inputList?.[0]?.value).toEqual(use('ratio'))
})
