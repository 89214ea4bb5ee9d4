import { on, once } from 'node:events'
import { readFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { BatchColumn } from '../common/batch-protocol.ts'
import { CV_PICKER_PATH, PICKER_PATH, type PickReply, type WebPath } from '../common/picker-protocol.ts'
import { PRACTICE_SITE } from '../sandbox/engine/local/picker/practice-site.ts'
import { globalVariable, node, print, variable } from '../sandbox/engine/samples/flow-builder.ts'
import { startTestEngine } from '../sandbox/engine/test-engine.ts'
import { startRun, storeRobot } from '../sandbox/engine/test-robots.ts'
import { pickerUser, scriptPicker } from './picker-user.ts'
import { waitUntil } from './wait-until.ts'

vi.stubEnv('QUORVIX_TEST_CONTROLS', '1')
const engine = await startTestEngine()
const user = await pickerUser(engine)
beforeEach(async () => void (await user.page.goto(PRACTICE_SITE)))

async function connect(path: string = PICKER_PATH) {
  const socket = new WebSocket(`ws://127.0.0.1:${engine.port}/${path}`)
  const frames = on(socket, 'message')
  const closed = once(socket, 'close')
  await once(socket, 'open')
  return {
    socket,
    closed,
    send: (request: object) => socket.send(JSON.stringify(request)),
    next: async (): Promise<PickReply> => JSON.parse(String((await frames.next()).value[0])),
  }
}

/**
 * Sends a request to the element picker, and then calls `act`, which selects something on the screen like a
 * user. Returns the data of the reply, or the whole reply if it reports an error.
 */
async function ask(
  { data, ...request }: Record<string, unknown>,
  act?: () => Promise<unknown>,
  path?: string,
) {
  const picker = await connect(path)
  picker.send({ pick_sign: 'START', pick_type: 'ELEMENT', data: JSON.stringify(data) ?? '', ...request })
  await act?.()
  let reply = await picker.next()
  // If the first reply contains no data, it only confirms the request, and the next reply contains the
  // result.
  if (reply.key === 'success' && !reply.data) reply = await picker.next()
  await picker.closed
  return reply.key === 'success' ? JSON.parse(reply.data) : reply
}

type Target = Parameters<typeof user.pick>[0]
const pick = (target: Target, request = {}) => ask(request, () => user.pick(target))
const pickBatch = (target: Target, path = {}) => pick(target, { pick_type: 'BATCH', data: { path } })
const inFrame = (selector: string) => user.page.frameLocator('iframe').locator(selector)
const textsOf = ({ value = [] }: BatchColumn) =>
  value.map((cell) => (typeof cell === 'string' ? cell : cell.text))
const ORDERS = ['A-1001', 'A-1002', 'A-1003', 'A-1004', 'A-1005', 'A-1006']
const PRICES = ['¥ 129.00', '¥ 349.00', '¥ 39.90', '¥ 259.00']

/** Returns how many elements of the web page a path finds, or the error message if it finds none. */
async function validate(path: WebPath, global: object[] = []) {
  const answer = await ask({ pick_sign: 'VALIDATE', data: { type: 'web', path }, ext_data: { global } })
  return answer.count ?? answer.err_msg
}

test('Ctrl+click in the element picker selects a button of the web page without clicking the button', async () => {
  const button = await pick('#send')
  expect(button).toMatchObject({
    type: 'web',
    path: { tag: 'button', text: '提交 Send', url: PRACTICE_SITE },
  })
  const box = await user.page.locator('#send').boundingBox()
  expect(Buffer.from(button.img.self, 'base64').readUInt32BE(16)).toBeCloseTo(box!.width, -1)
  expect(await user.page.locator('#sent').isVisible()).toBe(false)

  const [framed, shadowed] = [await pick(inFrame('#keep')), await pick('practice-counter button')]
  expect([framed.path.isFrame, shadowed.path.shadowRoot]).toEqual([true, true])
  for (const { path } of [button, framed, shadowed]) {
    for (const checkType of ['visualization', 'customization']) {
      expect(await validate({ ...path, checkType })).toBe(1)
    }
    expect(await validate({ ...path, checkType: 'customization', xpath: '' })).toBe(1)
  }

  const afterReload = async () => {
    await user.page.getByText('按住 Ctrl').waitFor()
    await user.page.reload()
    await user.press('Escape')
  }
  expect(await ask({}, afterReload)).toMatchObject({ key: 'cancel' })
  expect(await user.page.locator('quorvix-picker').count()).toBe(0)
})

test('if an element path contains wildcards, regexes or variables, the picker finds all matching elements', async () => {
  const { path } = await pick('#orders td')
  const parentSteps = path.pathDirs.slice(0, -1).map((step: object) => ({ ...step, checked: false }))
  const withText = (value: unknown, type: number) => ({
    ...path,
    pathDirs: [
      ...parentSteps,
      { tag: 'td', checked: true, attrs: [{ name: 'text', value, type, checked: true }] },
    ],
  })
  const named = { rpa: 'special', value: [{ type: 'other', value: 'A-' }, globalVariable('no')] }
  expect(await validate(withText('东方贸易', 0))).toBe(2)
  expect(await validate(withText('东方', 0))).toBe('网页上找不到该元素')
  expect(await validate(withText('2026-02-??*', 1))).toBe(3)
  expect(await validate(withText('^A-100[12]$', 2))).toBe(2)
  expect(await validate(withText(named, 0), [{ varName: 'no', varValue: '1004' }])).toBe(1)
  expect(await validate(withText(named, 0))).toBe('变量“no”在运行前没有值')
})

test('if the user selects two similar elements, the picker returns a path for all similar elements', async () => {
  const similar = { pick_type: 'SIMILAR', data: await pick('.price') }
  const { path } = await pick('.card:nth-child(3) .price', similar)
  expect(path.similarCount).toBe(4)
  expect(await validate({ ...path, checkType: 'customization' })).toBe(4)
  expect(await pick('#name', similar)).toMatchObject({ key: 'error', err_msg: '这两个元素不相似' })
})

test('while the menu of the recorder is open, moving the mouse does not change the selected element', async () => {
  const picker = await connect()
  const command = (action: string) =>
    picker.send({ pick_sign: 'RECORD', record_action: `RECORD_${action}`, data: '' })
  command('LISTENING')
  command('AUTOMIC_END')
  expect(await picker.next()).toMatchObject({ key: 'error' })
  await user.press('F4')
  expect(await picker.next()).toMatchObject({ key: 'record_start' })
  await user.pointAt('#name')
  expect(JSON.parse((await picker.next()).data)).toMatchObject({ mouse_x: expect.any(Number), domain: 'web' })

  async function until(key: PickReply['key']): Promise<PickReply> {
    const reply = await picker.next()
    return reply.key === key ? reply : until(key)
  }
  const getSelectedTag = async () => {
    command('AUTOMIC_END')
    return JSON.parse((await until('record_success')).data).path.tag
  }
  command('AUTOMIC_HOVER_START')
  expect(await getSelectedTag()).toBe('input')
  await user.pointAt('.price')
  // The element picker usually selects an element after the mouse pointer has rested on it for 300 ms. Wait
  // longer, to check that the previous element stays selected while the menu is open.
  await user.page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 500)))
  expect(await getSelectedTag()).toBe('input')
  command('AUTOMIC_HOVER_END')
  await getSelectedTag()
  await user.pointAt('#orders td')
  await until('record_automic_draw_end')
  await until('record_automic_start')
  expect(await getSelectedTag()).toBe('td')

  await user.press('Escape')
  await until('record_pause')
  picker.socket.close()
  await user.page.locator('quorvix-picker').waitFor({ state: 'detached' })
})

test('if the user selects a single table cell, data scraping returns all columns of the table', async () => {
  const { path } = await pickBatch('#orders th')
  expect(path.tableData.values.map(({ title }: BatchColumn) => title)).toEqual([
    '订单号',
    '客户',
    '金额',
    '日期',
  ])
  expect(textsOf(path.tableColumnData.values[0])).toEqual(ORDERS)
  expect((await pickBatch('#orders td', { batchType: 'head' })).path).toEqual([
    '订单号',
    '客户',
    '金额',
    '日期',
  ])
  const [prices] = (await pickBatch('.card:nth-child(2) .price')).path.values
  const [names] = (await pickBatch('.card a', { batchType: 'similar' })).path.values
  expect(textsOf(prices)).toEqual(PRICES)

  const gain = (batch: object) =>
    ask({ pick_sign: 'GAIN', pick_type: 'BATCH', data: { type: 'web', path: batch } })
  const cheap = { ...prices, filterConfig: [{ logical: '<', parameter: '200' }] }
  const list = await gain({ produceType: 'similar', values: [{ ...names, value_type: 'href' }, cheap] })
  expect(list.values.map(textsOf)).toEqual([
    [`${PRACTICE_SITE}#product-1`, `${PRACTICE_SITE}#product-3`],
    ['¥ 129.00', '¥ 39.90'],
  ])

  const table = { ...path.tableData, produceType: 'table' }
  expect(await ask({ pick_sign: 'HIGHLIGHT', data: { path: { ...table, columnIndex: 2 } } })).toEqual({
    count: 6,
  })
  await user.page.locator('#orders tbody').evaluate((body) => {
    body.innerHTML = '<tr><td rowspan=2>a<td colspan=2>b<tr><td>c<td>d'
  })
  expect((await gain(table)).values.map(textsOf).join(' ')).toBe('a,a b,c b,d ,')

  await user.page.goto(`${PRACTICE_SITE}frame`)
  expect(await gain(table)).toMatchObject({ key: 'error' })
  expect(textsOf((await gain({ ...table, openSourcePage: true })).values[0])).toEqual(ORDERS)
  await user.tabs().at(-1)?.close()
})

test.each([
  [
    'list items in which one of two fields is missing',
    '<ul><li><b>茶</b><i>9</i><li><b>米</b><li><i>7</i><li><b>油</b><i>5</i></ul>',
    ['b', 'i'],
    ['茶,米,,油', '9,,7,5'],
  ],
  [
    'fields that differ only in their classes',
    `<ul>${[
      ['name', 'stock', 'price'],
      ['name', 'price'],
      ['name', 'stock out', 'price'],
      ['stock', 'price'],
    ]
      .map((classes, row) => `<li>${classes.map((one) => `<p class="${one}">${one[0]}${row}</p>`).join('')}`)
      .join('')}</ul>`,
    ['.name', '.price', '.stock'],
    ['n0,n1,n2,', 'p0,p1,p2,p3', 's0,,,s3'],
  ],
  [
    'a table with a missing cell',
    '<table><tr><th>货<th>价<tr><td>茶<td>9<tr><td>米<tr><td>油<td>5</table>',
    ['td', 'td + td'],
    ['茶,米,油', '9,,5'],
  ],
  [
    'a table with a cell that spans two rows',
    `<table><tr><th>类<th>货<th>价<tr><td rowspan=2>饮<td>茶<td>9<tr><td>水<td>2<tr><td>粮<td>米<td>5</table>`,
    ['td', 'td + td', 'td + td + td'],
    ['饮,饮,粮', '茶,水,米', '9,2,5'],
  ],
  [
    'a table with a cell that spans all columns',
    '<table><tr><th>货<th>价<tr><td colspan=2>一月<tr><td>茶<td>9<tr><th colspan=2>二月<tr><td>米<td>5</table>',
    ['tr + tr + tr td', 'td + td'],
    ['一月,茶,米', '一月,9,5'],
  ],
  [
    'a list inside a layout table',
    '<table><tr><td>菜单<td><ul><li><a>茶</a><li>米<li><a>油</a><li><a>盐</a></ul></table>',
    ['a'],
    ['茶,,油,盐'],
  ],
])(
  'in scraped columns, values from the same row of the web page have the same index: %s',
  async (_, html, targets, expected) => {
    await user.page.evaluate((content) => (document.body.innerHTML = content), html)
    const values: BatchColumn[] = []
    for (const target of targets) {
      values.push((await pickBatch(target, { batchType: 'similar' })).path.values[0])
    }
    expect(values.map((column) => textsOf(column).join())).toEqual(expected)
    const path = { produceType: 'similar', values }
    const fetched = await ask({ pick_sign: 'GAIN', pick_type: 'BATCH', data: { type: 'web', path } })
    expect(fetched.values.map((column: BatchColumn) => textsOf(column).join())).toEqual(expected)
  },
)

test('if data scraping reads an HTML definition list, each <dd> is in the same row as its <dt>', async () => {
  await user.page.evaluate(() => {
    document.body.innerHTML = '<dl><dt>茶<dd>绿茶<dd>红茶<dt>米<dt>油<dd>菜油</dl>'
  })
  const values: BatchColumn[] = []
  for (const target of ['dt', 'dd']) {
    values.push((await pickBatch(target, { batchType: 'similar' })).path.values[0])
  }
  const path = { produceType: 'similar', values }
  const fetched = await ask({ pick_sign: 'GAIN', pick_type: 'BATCH', data: { type: 'web', path } })
  expect(fetched.values.map((column: BatchColumn) => textsOf(column).join())).toEqual([
    '茶,茶,米,油',
    '绿茶,红茶,,菜油',
  ])
})

test('if a table has several header rows, data scraping uses the row with a unique name for each column', async () => {
  await user.page.evaluate(() => {
    document.body.innerHTML = `<table><thead><tr><th colspan=2>订单<th rowspan=2>日期<tr><th>货<th>价
      <tr><th colspan=3>单位：元</thead><tr><td>茶<td>9<td>一月</table>`
  })
  const { tableData, tableColumnData } = (await pickBatch('td + td')).path
  expect(tableData.values.map(({ title }: BatchColumn) => title)).toEqual(['货', '价', '日期'])
  expect(tableColumnData.values[0].title).toBe('价')
})

test('if the user marks cells of two columns as similar, data scraping returns all cells of the table', async () => {
  const [orders] = (await pickBatch('#orders td', { batchType: 'similar' })).path.values
  const { path } = await pickBatch('#orders td:nth-child(2)', { ...orders, batchType: 'similarAdd' })
  expect(path.values[0].value).toHaveLength(24)
})

test('the element picker can move the selection to the parent elements and back to the first element', async () => {
  const step = (action: string, act?: () => Promise<void>) =>
    ask({ pick_sign: 'SMART_COMPONENT', smart_component_action: `SMART_COMPONENT_${action}` }, act)
  const { rect, win_rect } = (await step('START', () => user.pick('#send'))).path
  expect(rect.right > rect.x && rect.right < win_rect.right && rect.bottom < win_rect.bottom).toBe(true)
  const tags = []
  for (const action of [...Array(5).fill('PREVIOUS'), ...Array(5).fill('NEXT')]) {
    tags.push((await step(action)).path?.tag ?? '|')
  }
  expect(tags.join(' ')).toBe('form section main body | main section form button |')
  const outline = () => user.page.locator('#send').evaluate((button) => getComputedStyle(button).outlineStyle)
  expect(await outline()).toBe('solid')
  await step('END')
  expect(await outline()).toBe('none')
})

test("if the real engine isn't installed, picking an element outside web pages returns sample data", async () => {
  const element = await ask({ pick_mode: 'WinPick' })
  expect(element).toMatchObject({ type: 'uia', app: '示例程序' })
  const image = await ask({}, undefined, CV_PICKER_PATH)
  const realEngineNeeded = { key: 'error', err_msg: expect.stringContaining('真实引擎') }
  expect(await ask({ pick_sign: 'VALIDATE', data: element })).toMatchObject(realEngineNeeded)
  expect(await ask({ pick_sign: 'VALIDATE', data: image }, undefined, CV_PICKER_PATH)).toMatchObject(
    realEngineNeeded,
  )

  await scriptPicker(engine, { replies: [{ key: 'cancel' }], closeAfterMs: 0 })
  expect(await ask({ pick_type: 'POINT' })).toEqual({ key: 'cancel' })
  expect(await ask({ pick_type: 'POINT' })).toHaveProperty('point')
})

test("the practice web page for robots can't read responses of the engine's local server", async () => {
  const read = (address: string) =>
    fetch(address, { method: 'POST' }).then(
      ({ status }) => status,
      () => 'refused',
    )
  expect(await user.page.evaluate(read, engine.url('/scheduler/executor/status'))).toBe('refused')
})

async function robotWithLibrary(name: string) {
  const robot = await storeRobot(engine, name)
  let count = 0
  async function element(data: object) {
    const value = `元素${++count}`
    const { elementId } = await engine.post<{ elementId: string }>('/api/robot/element/create', {
      robotId: robot.robotId,
      type: 'common',
      groupName: 'Chromium',
      element: { name: value, commonSubType: 'single', elementData: JSON.stringify(data) },
    })
    return { type: 'element', value, data: elementId }
  }
  return { ...robot, element }
}

test('a running robot fills in and submits a web form, and copies a web table to its data table', async () => {
  const { robotId, save, element } = await robotWithLibrary('网页')
  const picked = async (target: Target) => ({ element_data: await element(await pick(target)) })
  const [name, city, send] = [await picked('#name'), await picked('#city'), await picked('#send')]
  const [note, counter] = [await picked(inFrame('#note')), await picked('practice-counter button')]
  const cards = await element(
    await pick('.card:nth-child(2) .price', { pick_type: 'SIMILAR', data: await pick('.price') }),
  )
  const { tableData } = (await pickBatch('#orders td')).path
  tableData.values[2].filterConfig = [{ logical: '>', parameter: '1000' }]
  const orders = await element({ type: 'web', path: { ...tableData, produceType: 'table' } })
  await user.page.click('#send')
  const sent = await picked('#sent')

  const params = JSON.stringify([
    { varName: 'id', varValue: { rpa: 'special', value: [{ type: 'other', value: 'name' }] } },
  ])
  await save([
    node('BrowserSoftware.browser_open', { web_page: 'site' }),
    node('BrowserElement.wait_element', { ...sent, element_timeout: 0, in_time: 'early' }),
    node('BrowserElement.input', { ...name, fill_input: '张' }),
    node('BrowserElement.input', { ...name, fill_input: '三', append: true, browser_obj: variable('site') }),
    node('BrowserElement.input', { ...city, fill_input: '上海' }),
    node('BrowserElement.input', { ...note, fill_input: '加急' }),
    node('BrowserElement.click', send),
    node('BrowserElement.click', { ...counter, button_type: 'dbclick' }),
    node('BrowserElement.wait_element', { ...sent, in_time: 'late' }),
    node('BrowserScript.js_run', {
      script: 'return document.getElementById(id).value',
      params,
      returned: 'typed',
    }),
    print(variable('early'), ' ', variable('late'), ' ', variable('typed')),
    node('BrowserElement.loop_similar', { element_data: cards, similar: 'card' }),
    node('BrowserElement.element_operation', { element_data: variable('card'), content: 'price' }),
    print(variable('price')),
    node('Code.ForEnd'),
    node('BrowserElement.data_batch', { batch_data: orders, rows: 'rows' }),
    node('BrowserElement.screenshot', { ...send, folder: engine.workFolder, picture: 'picture' }),
    print(variable('picture')),
  ])
  const run = await startRun(engine, robotId)
  expect((await run.end()).data.status, JSON.stringify(run.frames.at(-2))).toBe('task_end')
  expect(run.printed().slice(0, -1)).toEqual(['False True 张三', ...PRICES])
  expect(readFileSync(run.printed().at(-1)!, 'latin1')).toMatch(/^.PNG/)
  expect(await user.page.innerText('#sent')).toBe('已提交 Sent: 张三, 上海')
  expect(await inFrame('#note').inputValue()).toBe('加急')
  expect(await user.page.innerText('practice-counter output')).toBe('2')
  expect(engine.wholeState.dataTables.get(robotId).sheets[0]?.data).toEqual([
    ['订单号', '客户', '金额', '日期'],
    ['A-1001', '东方贸易', 1280.5, '2026-01-05 09:30'],
    ['A-1003', '东方贸易', 2400, '2026-01-20 11:45'],
  ])
})

test('if a web table has no rows yet, a robot that scrapes the table waits until the rows are loaded', async () => {
  const { robotId, save, element } = await robotWithLibrary('迟到')
  const { tableData } = (await pickBatch('#orders td')).path
  const orders = await element({ type: 'web', path: { ...tableData, produceType: 'table' } })
  await save([
    node('BrowserElement.data_batch', { batch_data: orders, rows: 'rows', to_data_table: false }),
    print(variable('rows')),
  ])
  await engine.executor.done
  await user.page.locator('#orders tbody').evaluate((body) => {
    const rows = [...body.children]
    body.replaceChildren()
    setTimeout(() => body.append(...rows), 1500)
  })
  const run = await startRun(engine, robotId)
  await run.end()
  expect(run.printed()).toEqual([expect.stringContaining('A-1001')])
})

test("if a robot's click opens a new browser tab, its next action fills in the field in the new tab", async () => {
  const { robotId, save, element } = await robotWithLibrary('新标签页')
  await user.page.evaluate(() => {
    const link = document.querySelector('.card a')
    if (!(link instanceof HTMLAnchorElement)) return
    Object.assign(link, { href: '/frame', target: '_blank' })
    // Add a field that has the same path as the field in the new tab. So the test notices if the robot types
    // into the wrong tab.
    document.body.append(Object.assign(document.createElement('input'), { id: 'note' }))
  })
  const picked = async (target: Target) => ({ element_data: await element(await pick(target)) })
  const [link, name] = [await picked('.card a'), await picked('#name')]
  // Open the link in a new tab, and leave this tab open. When the robot clicks the link, another tab opens,
  // and the robot must use that one.
  const opened = user.page.context().waitForEvent('page')
  await user.page.click('.card a')
  const recorded = await opened
  const { path } = await pick(recorded.locator('input'))
  const note = { element_data: await element({ type: 'web', path }) }

  await save([
    node('BrowserElement.click', link),
    node('BrowserElement.input', { ...note, fill_input: '加急' }),
    node('BrowserElement.input', { ...name, fill_input: '张三' }),
  ])
  await engine.executor.done
  const run = await startRun(engine, robotId)
  expect((await run.end()).data.status, JSON.stringify(run.frames.at(-2))).toBe('task_end')
  expect([await user.page.inputValue('#name'), await user.page.inputValue('#note')]).toEqual(['张三', ''])
  const notes = user.tabs().filter((tab) => tab.url().endsWith('/frame'))
  expect(await Promise.all(notes.map((tab) => tab.inputValue('#note')))).toEqual(['', '加急'])
  await Promise.all(notes.map((tab) => tab.close()))
})

test('a running robot can read, hover over and right-click elements of a web page', async () => {
  const { robotId, save, element } = await robotWithLibrary('读取')
  const link = { element_data: await element(await pick('.card a')) }
  const send = { element_data: await element(await pick('#send')) }
  const read = (values: object) => [
    node('BrowserElement.element_operation', { ...values, content: 'read' }),
    print(variable('read')),
  ]
  await user.page.evaluate(() => {
    for (const type of ['mouseover', 'contextmenu']) {
      addEventListener(type, ({ target }) => target instanceof Element && target.setAttribute(type, 'seen'))
    }
  })
  await save([
    ...read({ ...link, get_type: 'getLink' }),
    ...read({ ...send, get_type: 'getHtml' }),
    node('BrowserElement.hover_over', link),
    ...read({ ...link, get_type: 'getAttribute', attribute_name: 'mouseover' }),
    node('BrowserElement.click', { ...send, button_type: 'right' }),
    ...read({ ...send, get_type: 'getAttribute', attribute_name: 'contextmenu' }),
  ])
  await engine.executor.done
  const run = await startRun(engine, robotId)
  await run.end()
  expect(run.printed()).toEqual([
    expect.stringContaining(PRACTICE_SITE),
    expect.stringMatching(/^<button.*<\/button>$/),
    'seen',
    'seen',
  ])
})

test("if a robot can't find an element on the web page, the error message contains the element's name", async () => {
  const { robotId, save, element } = await robotWithLibrary('缺失')
  const { path } = await pick('#send')
  const missingElement = await element({
    type: 'web',
    path: { ...path, checkType: 'customization', xpath: '//nav' },
  })
  async function runAndGetError(...flow: ReturnType<typeof node>[]) {
    await engine.executor.done
    await save(flow)
    return (await (await startRun(engine, robotId)).next(({ data }) => data.status === 'error')).data.msg_str
  }

  const closeBrowser = async () => {
    await user.page.getByText('按住 Ctrl').waitFor()
    await engine.browser.close()
  }
  expect(await ask({}, closeBrowser)).toMatchObject({ key: 'cancel' })
  await Promise.all([engine.browser.show(), engine.browser.show()])
  expect(await engine.browser.tabs()).toHaveLength(1)
  await engine.browser.close()
  const click = (values: object) => node('BrowserElement.click', { element_data: missingElement, ...values })
  expect(await runAndGetError(click({ element_timeout: 0 }))).toContain('网页上找不到“元素1”')
  const [open, close] = [
    node('BrowserSoftware.browser_open', { web_page: 'site' }),
    node('BrowserSoftware.browser_close'),
  ]
  expect(await runAndGetError(open, close, open, close, click({ browser_obj: variable('site') }))).toContain(
    '已被关闭',
  )

  await engine.executor.done
  await save([click({ element_timeout: 3600 })])
  const run = await startRun(engine, robotId)
  await waitUntil('its page', () => engine.browser.tabAt(PRACTICE_SITE))
  await engine.post('/scheduler/executor/stop', { project_id: robotId })
  expect((await run.end()).channel).toBe('exit')
})
