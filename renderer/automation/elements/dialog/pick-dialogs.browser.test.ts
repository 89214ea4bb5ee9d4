import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page, userEvent } from 'vitest/browser'
import { createDeferred } from '@/foundation/helpers/promises'
import { ConfigProvider } from '@/ui'
import { installFakePicker } from '../../picking/fake-picker'
import { openFakeRobot } from '../../project/fake-robot'
import { pickElement } from '../element-actions'
import { pickImage } from '../images/image-actions'

const button = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true })
const nameField = page.getByRole('textbox', { name: 'Element name' })

async function setUp(answers: Record<string, unknown> = {}) {
  const create = vi.fn(() => ({ elementId: '7' }))
  await openFakeRobot(
    { main: [] },
    { '/api/robot/element/all': [], '/api/robot/element/create': create, ...answers },
  )
  render(ConfigProvider, { global: { stubs: { transition: false } } })
  return { create, ...installFakePicker() }
}

test.each([
  ['', 'image_1'],
  ['Logo', 'Logo'],
])(
  'if the user types the name "%s" before a default name is loaded, the image is saved as "%s"',
  async (typed, name) => {
    const proposal = createDeferred<string>()
    const { waitForRequest } = await setUp({ '/api/robot/element/image/create-name': () => proposal.promise })
    const picked = pickImage({ isContinue: true })
    ;(await waitForRequest()).pick({ img: { self: '', parent: '' } })
    await nameField.fill(typed)
    proposal.resolve('image_1')
    await expect.element(nameField).toHaveValue(name)
    await button('Save and Continue').click()
    // The user cancels the selection of a second image. The result is the first image.
    ;(await waitForRequest()).reply({ key: 'cancel', data: '' })
    expect(await picked).toEqual({ type: 'element', value: name, data: '7' })
  },
)

test("if the user picks an element again in another program, the group of the element doesn't change", async () => {
  const { waitForRequest, create } = await setUp()
  const picked = pickElement()
  ;(await waitForRequest()).pick({ app: 'Chrome', type: 'web' })
  await button('Re-pick up').click()
  ;(await waitForRequest()).pick({ app: 'Notes', type: 'uia' })
  await button('Done').click()
  await picked
  expect(create).toHaveBeenCalledWith(expect.objectContaining({ groupName: 'Chrome' }))
})

test('if the name of an element is too long, the name field shows the shortened name', async () => {
  const { waitForRequest } = await setUp()
  const picked = pickElement()
  ;(await waitForRequest()).pick({ app: 'Notes', type: 'uia' })
  const name = '中'.repeat(16)
  await nameField.fill(name)
  await nameField.fill(`${name}文`)
  await expect.element(nameField).toHaveValue(name)
  await button('Done').click()
  expect(await picked).toMatchObject({ value: name })
})

test('if the user adds a step to the path of an element, the new step stays selected', async () => {
  const { waitForRequest } = await setUp()
  void pickElement()
  ;(await waitForRequest()).pick({ app: 'Notes', type: 'uia', path: [{ tag_name: 'Window', name: 'Main' }] })
  const attribute = page.getByRole('textbox', { name: 'Attribute name' })
  await expect.element(attribute).toBeVisible()
  await button('Add node').click()
  await page.getByRole('textbox', { name: 'Element node' }).fill('Pane')
  await userEvent.keyboard('{Enter}')
  await expect.element(button('Add node').first()).toHaveFocus()
  await expect.element(attribute).not.toBeInTheDocument()
  await button('Cancel').click()
})
