/*
 * Checks in the rendered right panel that a name typed for a global variable isn't lost while
 * other things happen: an action is inserted, another tab is opened, variables are added or a save
 * is still running. Each test starts with `editVariable`, which opens the edit form of the single
 * stored variable. The tests then replace entries of `answers` to hold back or observe a request.
 */
import type { GlobalVariable } from '@/api/console/globals'
import { insertAtom } from '@/automation/project/editing/insertion'
import { openFakeRobot } from '@/automation/project/fake-robot'
import { createDeferred } from '@/foundation/helpers/promises'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import RightPanel from '../right-panel/RightPanel.vue'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const nameField = () => page.getByRole('textbox', { name: 'Variable Name', exact: true })
const tab = (name: string) => page.getByRole('tab', { name })

const variable = (varName: string): GlobalVariable => ({
  robotId: 'robot',
  globalId: varName,
  varName,
  varType: 'Str',
  varValue: '',
  varDescribe: '',
})

async function editVariable(name = 'rate') {
  // The answers for listing and creating share this array, so a created variable is part of the
  // next list that is requested.
  const storedVariables = [variable(name)]
  const { answers } = await openFakeRobot(
    { main: [] },
    {
      '/api/robot/global/all': () => [...storedVariables],
      '/api/robot/global/create': (added: GlobalVariable) =>
        void storedVariables.push({ ...added, globalId: added.varName }),
      '/api/robot/global/save': null,
    },
  )
  render(RightPanel)
  await tab('Variable management').click()
  await button('Edit').click()
  return { answers }
}

test('if an action is inserted while the user edits a global variable, the typed variable name is kept', async () => {
  const { answers } = await editVariable()
  // Holds back the details of the action, so that the name is typed while the insertion is still
  // running.
  const answer = createDeferred<unknown>()
  answers['/api/robot/atom-new/list'] = answer.promise
  const inserted = insertAtom('Common.print')
  await nameField().fill('ratio')
  answer.resolve([{ atomContent: '{"key":"Common.print","version":1}' }])
  await inserted
  await expect.element(nameField()).toHaveValue('ratio')

  // The typed name hasn't been saved at this point, so it can't come back from the server.
  await tab('Node parameters').click()
  await tab('Variable management').click()
  await expect.element(nameField()).toHaveValue('ratio')
})

test('adding or saving global variables never replaces the variable name that the user is typing', async () => {
  const { answers } = await editVariable()
  await button('Add Variable').click()
  await expect.element(nameField()).toHaveValue('g_variable')
  // Nothing has been typed yet, so the form moves on to the new variable. After `fill('ratio')`, a
  // third variable still appears in the list, but the form must stay as it is.
  await button('Add Variable').click()
  await expect.element(nameField()).toHaveValue('g_variable_1')
  await nameField().fill('ratio')
  await button('Add Variable').click()
  await expect.element(page.getByTitle('g_variable_2')).toBeVisible()
  await expect.element(nameField()).toHaveValue('ratio')

  // Holds back the response to saving `ratio`, so that `ratios` is typed in the meantime. The late
  // response must not put the older name back into the field.
  const answer = createDeferred<null>()
  answers['/api/robot/global/save'] = answer.promise
  await button('Save').click()
  await nameField().fill('ratios')
  answer.resolve(null)
  await expect.element(button('Save')).toBeEnabled()
  await expect.element(nameField()).toHaveValue('ratios')
})

test('if the existing name of a global variable is invalid, the user can still change the description', async () => {
  const save = vi.fn()
  const { answers } = await editVariable("Ann's rate")
  // The spy records what is sent. The invalid name must be sent unchanged together with the new
  // description.
  answers['/api/robot/global/save'] = save
  await page.getByRole('textbox', { name: 'Variable Description' }).fill('in euros')
  await button('Save').click()
  await expect
    .poll(() => save.mock.calls)
    .toMatchObject([[{ varName: "Ann's rate", varDescribe: 'in euros' }]])
})
