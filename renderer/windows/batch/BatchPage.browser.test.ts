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

const createColumn = (text: string, tabUrl = 'shop') => ({ tabUrl, xpath: '//li', value: [{ text }] })
const createElement = (text: string, tabUrl?: string, app = 'chrome') => ({
  app,
  type: 'web',
  path: { produceType: 'similar', values: [createColumn(text, tabUrl)] },
})

const clickButton = (name: string) => page.getByRole('button', { name, exact: true }).click()
const expectText = (text: string) => expect.element(page.getByText(text).last()).toBeVisible()

async function open(elementId?: string, stored: object = createElement('stale')) {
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
  async function replyWithFreshData() {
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
  return { picker, answers, save, saves, emitTo, replyWithFreshData }
}

test('if a selected column belongs to another web page, an error is shown and the column is not saved', async () => {
  const { picker, answers, save, saves, emitTo } = await open()
  for (const answer of [createElement('Lamp'), createElement('129')]) {
    const socket = await picker.waitForRequest()
    socket.pick(answer)
    socket.close()
  }
  const last = await picker.waitForRequest()
  last.pick(createElement('far', 'elsewhere', 'edge'))
  await expectText('Cross-page extraction is not currently supported')
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeDisabled()
  last.close()

  answers['/api/robot/element/create'] = new Refusal('Name taken')
  await clickButton('Save')
  await expectText('Name taken')
  expect(emitTo).not.toHaveBeenCalled()

  answers['/api/robot/element/create'] = save
  await clickButton('Save')
  await expect
    .poll(() => emitTo.mock.calls[0]?.[0])
    .toMatchObject({ type: 'save', data: { name: 'DataSheet2', elementId: 'new' } })
  expect(saves).toMatchObject([{ groupName: 'chrome' }])
  expect(JSON.parse(saves[0]?.element.elementData ?? '').path.values).toMatchObject([
    createColumn('Lamp'),
    createColumn('129'),
  ])
})

test('if the user selects the terms and descriptions of an HTML list, one request reads both columns', async () => {
  const { picker, replyWithFreshData } = await open()
  for (const tag of ['dt', 'dd']) {
    const socket = await picker.waitForRequest()
    const values = [{ ...createColumn(tag), pathDirs: [{ tag: 'dl' }, { tag }] }]
    socket.pick({ ...createElement(tag), path: { produceType: 'similar', values } })
    socket.close()
  }
  expect((await replyWithFreshData()).values).toHaveLength(2)
  await expectText('fresh')
  expect((await picker.waitForRequest()).request?.pick_sign).toBe('START')
})

test('if another element already has the same name, the data-scraping window shows an error', async () => {
  const { replyWithFreshData, saves } = await open('7')
  await replyWithFreshData()
  const name = page.getByRole('textbox', { name: 'Table Name' })
  await name.fill(' DataSheet1')
  await clickButton('Save')
  await expectText('The same name already exists!')
  await name.fill('Goods')
  await clickButton('Save')
  await expect.poll(() => saves).toMatchObject([{ element: { name: 'Goods' } }])
})

test('if the user edits an element of another robot, a new element is saved in the open robot', async () => {
  const { replyWithFreshData, saves, emitTo } = await open('far')
  await replyWithFreshData()
  await page.getByRole('textbox', { name: 'Table Name' }).fill('Prices')
  await clickButton('Save')
  await expect.poll(() => saves).toMatchObject([{ groupName: 'chrome', element: { name: 'Prices' } }])
  await expect.poll(() => emitTo.mock.calls[0]?.[0]).toMatchObject({ data: { elementId: 'new' } })
})

test('if the web page of a saved element is closed, the user can open this page with a button', async () => {
  const { picker, replyWithFreshData } = await open('7')
  ;(await picker.waitForRequest()).reply({ key: 'error', data: '', err_msg: 'No such tab' })
  await expectText('No such tab')
  await clickButton('Open Now')
  expect(await replyWithFreshData()).toMatchObject({ openSourcePage: true, values: [{ xpath: '//li' }] })
  await expectText('fresh')
})

test.each([
  ['select a column', 'START', undefined],
  ['read the data', 'GAIN', '7'],
])(
  'if the request to %s fails without an error message, the window shows a general message',
  async (_, sign, elementId) => {
    const { picker } = await open(elementId)
    const socket = await picker.waitForRequest()
    expect(socket.request?.pick_sign).toBe(sign)
    socket.reply({ key: 'error', data: '{"code":5}', err_msg: '' })
    await expectText('Temporarily unavailable')
  },
)

test("if the engine doesn't reply to a request to highlight a column, the next request is still sent", async () => {
  const { picker, replyWithFreshData } = await open('7')
  await replyWithFreshData()
  for (let round = 0; round < 2; round++) {
    await clickButton('A')
    const socket = await picker.waitForRequest()
    expect(socket.request?.pick_sign).toBe('HIGHLIGHT')
    expect(JSON.parse(socket.request?.data ?? '').path.columnIndex).toBe(1)
    socket.close()
  }
})

test('if the user switches off the rule "Add Prefix" of a column, the rule keeps its prefix', async () => {
  const { picker, replyWithFreshData } = await open('7')
  await replyWithFreshData()
  async function tickPrefix() {
    await clickButton('Menu of A')
    await page.getByText('Column Data Processing').hover()
    await page.getByRole('checkbox', { name: 'Add Prefix' }).click()
  }
  const rules = async () => (await replyWithFreshData()).values?.[0]?.colDataProcessConfig

  await tickPrefix()
  await clickButton('OK')
  await expectText('Please enter a prefix')
  await page.getByRole('textbox', { name: 'Prefix' }).fill('¥')
  await clickButton('OK')
  expect(await rules()).toEqual([{ processType: 'Prefix', isEnable: 1, parameters: [{ val: '¥' }] }])
  await tickPrefix()
  expect(await rules()).toEqual([{ processType: 'Prefix', isEnable: 0, parameters: [{ val: '¥' }] }])
  await tickPrefix()
  ;(await picker.waitForRequest()).close()
  await expectText('Temporarily unavailable')
})

test('if a column of a filtered table is added or deleted, all columns are read again', async () => {
  const { picker, replyWithFreshData } = await open('7', {
    ...createElement('Lamp'),
    path: {
      produceType: 'similar',
      values: [
        createColumn('Lamp'),
        { ...createColumn('129'), filterConfig: [{ logical: '>', parameter: '100' }] },
      ],
    },
  })
  await replyWithFreshData()
  await clickButton('Add a New Column')
  const socket = await picker.waitForRequest()
  socket.pick(createElement('Mug'))
  socket.close()
  expect((await replyWithFreshData()).values).toHaveLength(3)
  // After the user has selected a column, the window automatically starts the selection of the next one.
  ;(await picker.waitForRequest()).reply({ key: 'cancel', data: '' })
  await clickButton('Menu of B')
  await page.getByText('Delete Column').click()
  expect((await replyWithFreshData()).values).toHaveLength(2)
})

test('if the user cancels the dialog for column filters, its conditions are not applied', async () => {
  const { replyWithFreshData } = await open('7')
  await replyWithFreshData()
  for (const button of ['Cancel', 'OK']) {
    await clickButton('Menu of A')
    await page.getByText('Column Filtering').click()
    await clickButton('Add condition')
    await page.getByPlaceholder('Please enter a condition').fill(button)
    await clickButton('Add condition')
    await page.getByText('Meet any condition').click()
    await page.getByRole('dialog').getByRole('button', { name: button }).click()
    await expect.element(page.getByText('Meet any condition')).not.toBeInTheDocument()
  }
  expect((await replyWithFreshData()).values?.[0]?.colFilterConfig).toEqual([
    { logical: '==', parameter: 'OK', filterAssociation: 'or' },
    { logical: '==', parameter: '', filterAssociation: 'or' },
  ])
})

test('if saving fails because the session has expired, the user can save the scraped data again', async () => {
  const { replyWithFreshData, answers, saves } = await open('7')
  await replyWithFreshData()
  const { href } = location
  const closeWindow = vi.spyOn(windowManager, 'closeWindow')
  history.replaceState(null, '', '/batch.html')
  const all = answers['/api/robot/element/all']
  answers['/api/robot/element/all'] = new Refusal('Signed out', '900001')
  await clickButton('Save')
  await expectText('Signed out')
  history.replaceState(null, '', href)

  answers['/api/robot/element/all'] = all
  await clickButton('Save')
  // Without a label, `closeWindow` closes this window. With its label, it might close a newer window that has
  // got the same label.
  await expect.poll(() => closeWindow.mock.calls).toEqual([[]])
  expect(saves).toHaveLength(1)
})
