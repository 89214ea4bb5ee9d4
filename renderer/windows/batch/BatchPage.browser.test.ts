import type { BatchElementData } from '@common/batch-protocol'
import { createPinia } from 'pinia'
import { afterEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { installFakeServer, Refusal } from '@/account/fake-service'
import { installFakePicker } from '@/automation/picking/fake-picker'
import { windowManager } from '@/foundation/platform/platform'
import { ConfigProvider } from '@/ui'
import BatchPage from './BatchPage.vue'

afterEach(() => vi.restoreAllMocks())

const column = (text: string, tabUrl = 'shop') => ({ tabUrl, xpath: '//li', value: [{ text }] })
const similar = (text: string, tabUrl?: string, app = 'chrome') => ({
  app,
  type: 'web',
  path: { produceType: 'similar', values: [column(text, tabUrl)] },
})

const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
const sees = (text: string) => expect.element(page.getByText(text).last()).toBeVisible()

async function open(elementId?: string, stored: object = similar('stale')) {
  await page.viewport(580, 480)
  const saves: { groupName?: string; element: { name: string; elementData: string } }[] = []
  const save = (body: (typeof saves)[number]) => saves.push(body) && { elementId: 'new' }
  const answers: Record<string, unknown> = {
    '/api/robot/element/all': [
      {
        elements: [
          { id: '1', name: 'DataSheet1' },
          { id: '7', name: 'Goods' },
        ],
      },
    ],
    '/api/robot/element/detail': { name: 'Goods', elementData: JSON.stringify(stored) },
    '/api/robot/element/create': save,
    '/api/robot/element/update': save,
  }
  installFakeServer(answers)
  const picker = installFakePicker()
  const emitTo = vi.spyOn(windowManager, 'emitTo')
  const window = () => h('div', { style: 'height: 480px' }, h(BatchPage, { robotId: 'robot', elementId }))
  render(() => h(ConfigProvider, window), {
    global: { plugins: [createPinia()], stubs: { transition: false } },
  })

  /**
   * Replies to the next request for data: each requested column gets the text "fresh". Resolves to the path
   * in the request.
   */
  async function echo() {
    const socket = await picker.waitForRequest()
    const { path }: BatchElementData = JSON.parse(socket.request?.data ?? '')
    socket.reply({ key: 'success', data: '' })
    socket.pick({
      ...path,
      values: path.values?.map((requestedColumn) => ({ ...requestedColumn, value: [{ text: 'fresh' }] })),
    })
    socket.close()
    return path
  }
  return { picker, answers, save, saves, emitTo, echo }
}

test('picks go on until a column is refused, which changes nothing; a failed save can be repeated', async () => {
  const { picker, answers, save, saves, emitTo } = await open()
  for (const answer of [similar('Lamp'), similar('129')]) {
    const socket = await picker.waitForRequest()
    socket.pick(answer)
    socket.close()
  }
  const last = await picker.waitForRequest()
  last.pick(similar('far', 'elsewhere', 'edge'))
  await sees('Cross-page extraction is not currently supported')
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeDisabled()
  last.close()

  answers['/api/robot/element/create'] = new Refusal('Name taken')
  await press('Save')
  await sees('Name taken')
  expect(emitTo).not.toHaveBeenCalled()

  answers['/api/robot/element/create'] = save
  await press('Save')
  await expect
    .poll(() => emitTo.mock.calls[0]?.[0])
    .toMatchObject({ type: 'save', data: { name: 'DataSheet2', elementId: 'new' } })
  expect(saves).toMatchObject([{ groupName: 'chrome' }])
  expect(JSON.parse(saves[0]?.element.elementData ?? '').path.values).toMatchObject([
    column('Lamp'),
    column('129'),
  ])
})

test('terms and their descriptions are read together before the next pick', async () => {
  const { picker, echo } = await open()
  for (const tag of ['dt', 'dd']) {
    const socket = await picker.waitForRequest()
    const values = [{ ...column(tag), pathDirs: [{ tag: 'dl' }, { tag }] }]
    socket.pick({ ...similar(tag), path: { produceType: 'similar', values } })
    socket.close()
  }
  expect((await echo()).values).toHaveLength(2)
  await sees('fresh')
  expect((await picker.waitForRequest()).request?.pick_sign).toBe('START')
})

test("another element's name is refused, but an element keeps its own", async () => {
  const { echo, saves } = await open('7')
  await echo()
  const name = page.getByRole('textbox', { name: 'Table Name' })
  await name.fill(' DataSheet1')
  await press('Save')
  await sees('The same name already exists!')
  await name.fill('Goods')
  await press('Save')
  await expect.poll(() => saves).toMatchObject([{ element: { name: 'Goods' } }])
})

test('the element of another robot is saved as a new one of this robot', async () => {
  const { echo, saves, emitTo } = await open('far')
  await echo()
  await page.getByRole('textbox', { name: 'Table Name' }).fill('Prices')
  await press('Save')
  await expect.poll(() => saves).toMatchObject([{ groupName: 'chrome', element: { name: 'Prices' } }])
  await expect.poll(() => emitTo.mock.calls[0]?.[0]).toMatchObject({ data: { elementId: 'new' } })
})

test('a stored element whose page is closed says so, and offers to open it', async () => {
  const { picker, echo } = await open('7')
  ;(await picker.waitForRequest()).reply({ key: 'error', data: '', err_msg: 'No such tab' })
  await sees('No such tab')
  await press('Open Now')
  expect(await echo()).toMatchObject({ openSourcePage: true, values: [{ xpath: '//li' }] })
  await sees('fresh')
})

test.each([
  ['pick', 'START', undefined],
  ['fetch', 'GAIN', '7'],
])(
  'a failed %s without a message shows a general text instead of the raw data',
  async (_, sign, elementId) => {
    const { picker } = await open(elementId)
    const socket = await picker.waitForRequest()
    expect(socket.request?.pick_sign).toBe(sign)
    socket.reply({ key: 'error', data: '{"code":5}', err_msg: '' })
    await sees('Temporarily unavailable')
  },
)

test('a highlight that ends unanswered does not block the next', async () => {
  const { picker, echo } = await open('7')
  await echo()
  for (let round = 0; round < 2; round++) {
    await press('A')
    const socket = await picker.waitForRequest()
    expect(socket.request?.pick_sign).toBe('HIGHLIGHT')
    expect(JSON.parse(socket.request?.data ?? '').path.columnIndex).toBe(1)
    socket.close()
  }
})

test('a rule asks for its parameter, is switched off with it kept, and a failed fetch is told', async () => {
  const { picker, echo } = await open('7')
  await echo()
  async function tickPrefix() {
    await press('Menu of A')
    await page.getByText('Column Data Processing').hover()
    await page.getByRole('checkbox', { name: 'Add Prefix' }).click()
  }
  const rules = async () => (await echo()).values?.[0]?.colDataProcessConfig

  await tickPrefix()
  await press('OK')
  await sees('Please enter a prefix')
  await page.getByRole('textbox', { name: 'Prefix' }).fill('¥')
  await press('OK')
  expect(await rules()).toEqual([{ processType: 'Prefix', isEnable: 1, parameters: [{ val: '¥' }] }])
  await tickPrefix()
  expect(await rules()).toEqual([{ processType: 'Prefix', isEnable: 0, parameters: [{ val: '¥' }] }])
  await tickPrefix()
  ;(await picker.waitForRequest()).close()
  await sees('Temporarily unavailable')
})

test('the columns of a filtered list are read anew when one comes or goes', async () => {
  const { picker, echo } = await open('7', {
    ...similar('Lamp'),
    path: {
      produceType: 'similar',
      values: [column('Lamp'), { ...column('129'), filterConfig: [{ logical: '>', parameter: '100' }] }],
    },
  })
  await echo()
  await press('Add a New Column')
  const socket = await picker.waitForRequest()
  socket.pick(similar('Mug'))
  socket.close()
  expect((await echo()).values).toHaveLength(3)
  // After the user has selected a column, the window automatically starts the selection of the next one.
  ;(await picker.waitForRequest()).reply({ key: 'cancel', data: '' })
  await press('Menu of B')
  await page.getByText('Delete Column').click()
  expect((await echo()).values).toHaveLength(2)
})

test('conditions count only once confirmed, all with the chosen association', async () => {
  const { echo } = await open('7')
  await echo()
  for (const button of ['Cancel', 'OK']) {
    await press('Menu of A')
    await page.getByText('Column Filtering').click()
    await press('Add condition')
    await page.getByPlaceholder('Please enter a condition').fill(button)
    await press('Add condition')
    await page.getByText('Meet any condition').click()
    await page.getByRole('dialog').getByRole('button', { name: button }).click()
    await expect.element(page.getByText('Meet any condition')).not.toBeInTheDocument()
  }
  expect((await echo()).values?.[0]?.colFilterConfig).toEqual([
    { logical: '==', parameter: 'OK', filterAssociation: 'or' },
    { logical: '==', parameter: '', filterAssociation: 'or' },
  ])
})

test('what was scraped can still be saved after the session has run out', async () => {
  const { echo, answers, saves } = await open('7')
  await echo()
  const { href } = location
  const closeWindow = vi.spyOn(windowManager, 'closeWindow')
  history.replaceState(null, '', '/batch.html')
  const all = answers['/api/robot/element/all']
  answers['/api/robot/element/all'] = new Refusal('Signed out', '900001')
  await press('Save')
  await sees('Signed out')
  history.replaceState(null, '', href)

  answers['/api/robot/element/all'] = all
  await press('Save')
  // Without a label, `closeWindow` closes this window. With its label, it might close a newer window that has
  // got the same label.
  await expect.poll(() => closeWindow.mock.calls).toEqual([[]])
  expect(saves).toHaveLength(1)
})
