import { afterAll, beforeAll, expect, test } from 'vitest'
import type { AtomDefinition, Field } from '../sandbox/engine/console/design/atom-catalogue.ts'
import { catalogue } from '../sandbox/engine/samples/atoms/catalogue.ts'
import { node } from '../sandbox/engine/samples/flow-builder.ts'
import type { SavedNode } from '../sandbox/engine/state/saved-flow.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { editorOf } from './editor-page.ts'
import { fillersOf } from './form-filling.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

let client: SignedInClient
beforeAll(async () => void (client = await startSignedInClient()))
afterAll(() => client.remove())

const commonFields = (keys: RegExp) => catalogue.commonFields.filter(({ key }) => keys.test(key))

/**
 * Creates a robot with everything that the forms of actions let the user select: a variable, a credential,
 * and a sub-flow and a Python module with a parameter.
 */
async function createRobot() {
  const { service } = client
  const robot = await storeRobot(service, 'All atoms', [node('Data.set_variable', { variable: 'first' })])
  await robot.addParameter('month', { processId: await robot.addProcess('Sub', []) })
  await robot.addParameter('month', { processId: undefined, moduleId: await robot.addModule('Module', '') })
  await service.post('/scheduler/credential/create', { name: 'bank', password: 'secret' })
  return { robotId: robot.robotId, processId: robot.processId }
}

test(
  'if the user fills in the form of any action and reloads the page, the form shows the same values',
  { timeout: 400_000 },
  async () => {
    const { page, service } = client
    const editor = editorOf(page)
    page.setDefaultTimeout(15_000)
    const form = page.getByRole('tabpanel', { name: 'Node parameters' })
    const boxOf = (key: string) => form.locator(`[data-parameter="${key}"]`)
    const fillerFor = fillersOf(page, 'first')

    const shownValues = () =>
      form.locator('[data-parameter]').evaluateAll((boxes: HTMLElement[]) =>
        boxes.map((box) => [
          // Remove the text for screen readers, which a select field only contains while it has the focus.
          ...box.innerText
            .replace(box.querySelector('[aria-live]')?.textContent ?? '', '')
            .split('\n')
            .filter(Boolean),
          ...[...box.querySelectorAll<HTMLElement>('.ui-at')].map((chip) => chip.dataset.name),
          ...[...box.querySelectorAll('input')].map((input) => `${input.value} ${input.checked}`),
          box.querySelector('[role=switch]')?.ariaChecked,
        ]),
      )

    const showTab = (name: string) => form.locator('.ant-segmented').getByText(name).click()

    /**
     * Fills in the fields of a form from top to bottom. Skips fields that are hidden because of the value of
     * an earlier field.
     */
    async function fillFields(fields: Field[], values: Record<string, unknown>) {
      for (const field of fields) {
        const fill = fillerFor(field)
        if (!fill || (field.dynamics && !(await boxOf(field.key).count()))) continue
        values[field.key] = await fill(boxOf(field.key), field)
      }
    }

    async function fillIn({ key, title, inputList, outputList }: AtomDefinition) {
      await boxOf('baseName').getByText(title['en-US'], { exact: true }).waitFor()
      const values: Record<string, unknown> = {}
      await fillFields([...inputList.filter(({ level }) => !level), ...outputList], values)
      await boxOf('anotherName').getByRole('textbox').fill(`(${key})`)
      await page.keyboard.press('Tab')
      const shown: Record<string, unknown> = { Basic: await shownValues() }

      // Only check the tabs "Advanced" and "Exception" if the action has advanced parameters of its own. For
      // all other actions, these tabs are identical.
      const advanced = inputList.filter(({ level }) => level)
      const otherTabs = {
        Advanced: [...advanced, ...commonFields(/delay/)],
        Exception: commonFields(/err|retry/),
      }
      for (const [tab, fields] of advanced.length > 0 ? Object.entries(otherTabs) : []) {
        await showTab(tab)
        await fillFields(fields, values)
        shown[tab] = await shownValues()
      }
      return { key, values, shown }
    }

    const ids = await createRobot()
    await editor.open(ids.robotId)
    const filled = []
    for (const atom of catalogue.groups.flatMap((group) => group.atoms)) {
      await editor.insertAtom(atom.title['en-US'])
      filled.push(await fillIn(atom))
    }
    await page.getByText('Extended Atom').click()
    for (const group of catalogue.extensionGroups) {
      await editor.palette.getByText(group.title['en-US'], { exact: true }).click()
      for (const atom of group.atoms) {
        await editor.palette.getByText(atom.title['en-US'], { exact: true }).dblclick()
        filled.push(await fillIn(atom))
      }
    }
    await editor.leave()

    const saved: SavedNode[] = JSON.parse(await service.post<string>('/api/robot/process/process-json', ids))
    for (const { key, values } of filled) {
      const { inputList, outputList, advanced, exception } =
        saved.find(({ alias }) => alias === `(${key})`) ?? {}
      const items = [inputList, outputList, advanced, exception].flatMap((list) => list ?? [])
      const stored = Object.fromEntries(items.map((item) => [item.key, item.value]))
      expect.soft(stored, key).toMatchObject(values)
    }

    await client.reload()
    await editor.open(ids.robotId)
    await editor.openRow(0)
    for (const { key, shown } of filled) {
      await editor.rows.getByText(`(${key})`).first().click()
      for (const [tab, values] of Object.entries(shown)) {
        if (tab !== 'Basic') await showTab(tab)
        await expect.poll(shownValues, { interval: 20, message: `${key} ${tab}` }).toEqual(values)
      }
    }
    expect(client.errors).toEqual([])
  },
)
