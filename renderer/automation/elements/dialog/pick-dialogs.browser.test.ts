import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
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
  render(ConfigProvider)
  return { create, ...installFakePicker() }
}

test.each([
  ['', 'image_1'],
  ['Logo', 'Logo'],
])('an image named "%s" before the proposal comes is saved as "%s"', async (typed, name) => {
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
})

test('a new element stays in the group of its first pick', async () => {
  const { waitForRequest, create } = await setUp()
  const picked = pickElement()
  ;(await waitForRequest()).pick({ app: 'Chrome', type: 'web' })
  await button('Re-pick up').click()
  ;(await waitForRequest()).pick({ app: 'Notes', type: 'uia' })
  await button('Done').click()
  await picked
  expect(create).toHaveBeenCalledWith(expect.objectContaining({ groupName: 'Chrome' }))
})
