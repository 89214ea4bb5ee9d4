import { expect, test, vi } from 'vitest'
import { Refusal } from '@/account/fake-service'
import type { ValueItem } from '@/api/console/atoms'
import { createDeferred } from '@/foundation/helpers/promises'
import { eventBus_default } from '@/foundation/page/event-bus'
import { ReportedError } from '@/foundation/page/failures'
import { windowManager } from '@/foundation/platform/platform'
import type { SavedNode } from '../flow/flow-node'
import { installFakePicker } from '../picking/fake-picker'
import { closeProject } from '../project/document/open-project'
import { useProjectDocStore } from '../project/document/project-doc-store'
import { useSavingStore } from '../project/document/saving-store'
import { createNode, openFakeRobot } from '../project/fake-robot'
import { elementPickModal } from './dialog/pick-modals'
import { editElement } from './element-actions'
import { elementUsedInFlow, quoteManage } from './element-uses'
import { useElementsStore } from './elements-store'
import { useCvStore } from './images/cv-store'
import { createElementRecord } from './snapshots'

const tag = (data: string, value = data): ValueItem => ({ type: 'element', value, data })
const using = (...pieces: ValueItem[]) => createNode('Common.print', pieces)
const valuesOf = (nodes: SavedNode[]) => nodes.map(({ inputList }) => inputList?.[0]?.value)
const record = (id: string, name = id) => ({ id, name, elementData: '{}' })
const ALL = '/api/robot/element/all'

async function openLibrary(...[content, special]: Parameters<typeof openFakeRobot>) {
  const groups = [{ id: 'g', name: 'Chrome', elements: [record('a'), record('b')] }]
  const robot = await openFakeRobot(content, { [ALL]: groups, ...special })
  const library = useElementsStore()
  await library.load()
  return { ...robot, library }
}

test('a rename reaches every reference, and spares the edits that were made while it was sent', async () => {
  const answer = createDeferred()
  const update = vi.fn(() => answer.promise)
  const { library, storedNodes } = await openLibrary(
    { main: [using(tag('a'), tag('b'), tag('a'))], sub: [using(tag('a'))] },
    { '/api/robot/element/update': update },
  )
  const renaming = library.save(record('a', 'Send'))
  await vi.waitUntil(() => update.mock.calls.length)
  const doc = useProjectDocStore()
  doc.setNodes([createNode('Common.print', 'new'), ...doc.getProcessNodes('main')])
  const saving = useSavingStore().saveProject()
  answer.resolve()
  await Promise.all([renaming, saving])

  expect(valuesOf(storedNodes())).toEqual(['new', [tag('a', 'Send'), tag('b'), tag('a', 'Send')]])
  expect(valuesOf(storedNodes('sub'))).toEqual([[tag('a', 'Send')]])
})

test('an image that is edited stays in its group', async () => {
  const update = vi.fn()
  await openLibrary({ main: [] }, { '/api/robot/element/update': update })
  const images = useCvStore()
  await images.load()
  await images.save(record('a', 'Logo'))
  expect(update).toHaveBeenCalledWith(expect.objectContaining({ groupName: 'Chrome' }))
})

test('an element whose pictures came without their ids keeps them when it is renamed', async () => {
  const update = vi.fn()
  const { library } = await openLibrary({ main: [] }, { '/api/robot/element/update': update })
  await library.save(await createElementRecord({ id: 'a', name: 'Send', imageUrl: '/a.png', data: {} }))
  expect(JSON.parse(JSON.stringify(update.mock.calls[0]?.[0])).element).toEqual({
    id: 'a',
    name: 'Send',
    imageUrl: '/a.png',
    elementData: '{}',
  })
})

test('an element that is edited before the library has loaded does not become a second one', async () => {
  const library = { answer: createDeferred<unknown>() }
  const [create, update] = [vi.fn(() => ({ elementId: 'new' })), vi.fn()]
  await openFakeRobot(
    { main: [] },
    {
      [ALL]: () => library.answer.promise,
      '/api/robot/element/create': create,
      '/api/robot/element/update': update,
    },
  )
  const elements = useElementsStore()
  void elements.load()
  const refused = elements.save(record('a'))
  library.answer.resolve(new Refusal('Down'))
  await expect(refused).rejects.toBeInstanceOf(ReportedError)

  library.answer = createDeferred()
  const saved = elements.save(record('a'))
  void elements.load()
  library.answer.resolve([{ id: 'g', name: 'Chrome', elements: [record('a')] }])
  expect(await saved).toBe('a')
  expect([create.mock.calls.length, update.mock.calls.length]).toEqual([0, 1])
})

test('a group takes all references of its elements along, but only once it is gone', async () => {
  const { library, answers, flow } = await openLibrary(
    { main: [using(tag('a'), tag('c'), tag('b'))] },
    { '/api/robot/group/delete': new Refusal('No') },
  )
  await expect(library.deleteGroup('g')).rejects.toBeDefined()
  expect(useSavingStore().hasUnsaved).toBe(false)
  answers['/api/robot/group/delete'] = null
  await library.deleteGroup('g')
  expect(valuesOf([...flow.nodes])).toEqual([[tag('c')]])
})

test('uses are found in every process, list and table', async () => {
  const table = JSON.stringify([{ varValue: { rpa: 'special', value: [tag('d')] } }])
  const advanced = { ...createNode(), advanced: [{ key: 'anchor', value: [tag('c')] }] }
  await openLibrary({
    main: [using(tag('a'), tag('b'))],
    sub: [advanced, createNode('Common.print', table), using(tag('a'))],
  })
  expect(await elementUsedInFlow()).toEqual(['a', 'b', 'c', 'd'])
  expect(await quoteManage('a')).toMatchObject([
    { processId: 'main', atoms: [{ line: 1 }] },
    { processId: 'sub', atoms: [{ line: 3 }] },
  ])
})

test('nothing passes as unused that was put to use from another computer', async () => {
  const { stored } = await openLibrary({ main: [], sub: [] })
  stored.set('sub', JSON.stringify([using(tag('a'))]))
  const now = Date.now()
  vi.useFakeTimers({ toFake: ['Date'] }).setSystemTime(now + 600_000)
  expect(await elementUsedInFlow()).toEqual(['a'])
})

test('nothing passes as unused beside a process that is damaged', async () => {
  await openLibrary({ main: [], sub: '[{' })
  await expect(elementUsedInFlow()).rejects.toThrow('sub')
})

test('nothing is deleted while a process cannot be fetched', async () => {
  const processJson = ({ processId }: { processId: string }) =>
    processId === 'main' ? '[]' : new Error('Down')
  const { library, asked } = await openLibrary(
    { main: [], sub: [] },
    { '/api/robot/process/process-json': processJson },
  )
  await expect(library.deleteElement('a')).rejects.toBeDefined()
  expect(asked.join()).not.toContain('element/delete')
})

test('a name that the data-scraping window has changed is followed', async () => {
  const { library, answers, flow } = await openLibrary({ main: [using(tag('a'))] })
  answers[ALL] = [{ id: 'g', name: 'Chrome', elements: [record('a', 'Prices')] }]
  await library.updateAfterDataScraping()
  expect(valuesOf([...flow.nodes])).toEqual([[tag('a', 'Prices')]])
})

test('the library goes with its robot, and a late answer does not bring it back', async () => {
  const { library } = await openLibrary({ main: [] })
  expect(library.elements).toHaveLength(2)
  const loading = library.load()
  closeProject()
  await loading
  expect(library.elements).toEqual([])
})

test.each([
  ['given up', { key: 'cancel', data: '' }, 0],
  ['lost with the picker', undefined, 1],
])(
  'after a pick that is %s, the element opens in its editor only where nobody gave up',
  async (_, frame, times) => {
    await openLibrary({ main: [] }, { '/api/robot/element/detail': record('a') })
    const { waitForRequest } = installFakePicker()
    const open = vi.spyOn(elementPickModal, 'open').mockResolvedValue(undefined)
    const edit = editElement('a', { picksFirst: true })
    const socket = await waitForRequest()
    if (frame) socket.reply(frame)
    else socket.close()
    await edit
    expect(open).toHaveBeenCalledTimes(times)
  },
)

test('a scraped table of another robot opens in its own window, and answers what that saves', async () => {
  const detail = { ...record('far'), commonSubType: 'batch' }
  await openLibrary({ main: [] }, { '/api/robot/element/detail': detail })
  const open = vi.spyOn(windowManager, 'createWindow').mockResolvedValue(1)
  const edit = editElement('far')
  await expect.poll(() => open.mock.calls[0]?.[0].url).toMatch(/elementId=far&isEdit=true$/)
  eventBus_default.$emit('batch-done', { data: 'new', value: 'Prices' })
  eventBus_default.$emit('batch-close')
  expect(await edit).toEqual(tag('new', 'Prices'))
})

test('recorded elements that look alike get names of their own, also after a look at what is stored', async () => {
  const create = '/api/robot/element/create'
  const { library, answers } = await openLibrary({ main: [] }, { [create]: new Refusal('Busy') })
  const picked = { app: 'Chrome', type: 'web', path: { tag: 'a', text: 'Go' } }
  await expect(library.addNewElement(picked)).rejects.toBeDefined()
  answers[create] = new Error('timeout')
  await expect(library.addNewElement(picked)).rejects.toBeDefined()
  answers[create] = { elementId: '1' }
  const showStored = await library.prepareReload()
  const added = await Promise.all([library.addNewElement(picked), library.addNewElement(picked)])
  showStored()
  added.push(await library.addNewElement(picked))
  expect(added.map(({ name }) => name)).toEqual(['a_Go_2', 'a_Go_3', 'a_Go_4'])
})
