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

const reference = (data: string, value = data): ValueItem => ({ type: 'element', value, data })
const actionWith = (...pieces: ValueItem[]) => createNode('Common.print', pieces)
const getValues = (nodes: SavedNode[]) => nodes.map(({ inputList }) => inputList?.[0]?.value)
const createRecord = (id: string, name = id) => ({ id, name, elementData: '{}' })
const LIST_PATH = '/api/robot/element/all'

async function openLibrary(...[content, special]: Parameters<typeof openFakeRobot>) {
  const groups = [{ id: 'g', name: 'Chrome', elements: [createRecord('a'), createRecord('b')] }]
  const robot = await openFakeRobot(content, { [LIST_PATH]: groups, ...special })
  const library = useElementsStore()
  await library.load()
  return { ...robot, library }
}

test('if an element is renamed, all references in the flows get the new name', async () => {
  const answer = createDeferred()
  const update = vi.fn(() => answer.promise)
  const { library, storedNodes } = await openLibrary(
    { main: [actionWith(reference('a'), reference('b'), reference('a'))], sub: [actionWith(reference('a'))] },
    { '/api/robot/element/update': update },
  )
  const renaming = library.save(createRecord('a', 'Send'))
  await vi.waitUntil(() => update.mock.calls.length)
  const doc = useProjectDocStore()
  doc.setNodes([createNode('Common.print', 'new'), ...doc.getProcessNodes('main')])
  const saving = useSavingStore().saveProject()
  answer.resolve()
  await Promise.all([renaming, saving])

  expect(getValues(storedNodes())).toEqual([
    'new',
    [reference('a', 'Send'), reference('b'), reference('a', 'Send')],
  ])
  expect(getValues(storedNodes('sub'))).toEqual([[reference('a', 'Send')]])
})

test('if an image is edited, the image stays in its group', async () => {
  const update = vi.fn()
  await openLibrary({ main: [] }, { '/api/robot/element/update': update })
  const images = useCvStore()
  await images.load()
  await images.save(createRecord('a', 'Logo'))
  expect(update).toHaveBeenCalledWith(expect.objectContaining({ groupName: 'Chrome' }))
})

test("if an element is renamed, the request still contains the URL of the element's picture", async () => {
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

test('if an element is saved before the list of elements has loaded, no duplicate is created', async () => {
  const library = { answer: createDeferred<unknown>() }
  const [create, update] = [vi.fn(() => ({ elementId: 'new' })), vi.fn()]
  await openFakeRobot(
    { main: [] },
    {
      [LIST_PATH]: () => library.answer.promise,
      '/api/robot/element/create': create,
      '/api/robot/element/update': update,
    },
  )
  const elements = useElementsStore()
  void elements.load()
  const refused = elements.save(createRecord('a'))
  library.answer.resolve(new Refusal('Down'))
  await expect(refused).rejects.toBeInstanceOf(ReportedError)

  library.answer = createDeferred()
  const saved = elements.save(createRecord('a'))
  void elements.load()
  library.answer.resolve([{ id: 'g', name: 'Chrome', elements: [createRecord('a')] }])
  expect(await saved).toBe('a')
  expect([create.mock.calls.length, update.mock.calls.length]).toEqual([0, 1])
})

test('references to the elements of a group are removed only after the server has deleted the group', async () => {
  const { library, answers, flow } = await openLibrary(
    { main: [actionWith(reference('a'), reference('c'), reference('b'))] },
    { '/api/robot/group/delete': new Refusal('No') },
  )
  await expect(library.deleteGroup('g')).rejects.toBeDefined()
  expect(useSavingStore().hasUnsaved).toBe(false)
  answers['/api/robot/group/delete'] = null
  await library.deleteGroup('g')
  expect(getValues([...flow.nodes])).toEqual([[reference('c')]])
})

test('elementUsedInFlow returns the ids of all elements that the flows of the robot use', async () => {
  const table = JSON.stringify([{ varValue: { rpa: 'special', value: [reference('d')] } }])
  const advanced = { ...createNode(), advanced: [{ key: 'anchor', value: [reference('c')] }] }
  await openLibrary({
    main: [actionWith(reference('a'), reference('b'))],
    sub: [advanced, createNode('Common.print', table), actionWith(reference('a'))],
  })
  expect(await elementUsedInFlow()).toEqual(['a', 'b', 'c', 'd'])
  expect(await quoteManage('a')).toMatchObject([
    { processId: 'main', atoms: [{ line: 1 }] },
    { processId: 'sub', atoms: [{ line: 3 }] },
  ])
})

test('elementUsedInFlow also returns the id of an element that was added to a flow on another computer', async () => {
  const { stored } = await openLibrary({ main: [], sub: [] })
  stored.set('sub', JSON.stringify([actionWith(reference('a'))]))
  const now = Date.now()
  vi.useFakeTimers({ toFake: ['Date'] }).setSystemTime(now + 600_000)
  expect(await elementUsedInFlow()).toEqual(['a'])
})

test('elementUsedInFlow throws an error if the stored content of a flow is damaged', async () => {
  await openLibrary({ main: [], sub: '[{' })
  await expect(elementUsedInFlow()).rejects.toThrow('sub')
})

test("if a flow can't be loaded, deleteElement doesn't delete the element on the server", async () => {
  const processJson = ({ processId }: { processId: string }) =>
    processId === 'main' ? '[]' : new Error('Down')
  const { library, asked } = await openLibrary(
    { main: [], sub: [] },
    { '/api/robot/process/process-json': processJson },
  )
  await expect(library.deleteElement('a')).rejects.toBeDefined()
  expect(asked.join()).not.toContain('element/delete')
})

test('if an element is renamed in the data-scraping window, its references get the new name', async () => {
  const { library, answers, flow } = await openLibrary({ main: [actionWith(reference('a'))] })
  answers[LIST_PATH] = [{ id: 'g', name: 'Chrome', elements: [createRecord('a', 'Prices')] }]
  await library.updateAfterDataScraping()
  expect(getValues([...flow.nodes])).toEqual([[reference('a', 'Prices')]])
})

test('if the robot is closed while its elements are loading, the list of elements is empty', async () => {
  const { library } = await openLibrary({ main: [] })
  expect(library.elements).toHaveLength(2)
  const loading = library.load()
  closeProject()
  await loading
  expect(library.elements).toEqual([])
})

test.each([
  ['the user cancels', { key: 'cancel', data: '' }, 0],
  ['the connection is lost', undefined, 1],
])(
  "editElement opens the element dialog only if the user hasn't cancelled picking: %s",
  async (_, reply, times) => {
    await openLibrary({ main: [] }, { '/api/robot/element/detail': createRecord('a') })
    const { waitForRequest } = installFakePicker()
    const open = vi.spyOn(elementPickModal, 'open').mockResolvedValue(undefined)
    const edit = editElement('a', { picksFirst: true })
    const socket = await waitForRequest()
    if (reply) socket.reply(reply)
    else socket.close()
    await edit
    expect(open).toHaveBeenCalledTimes(times)
  },
)

test('editElement returns a reference to the table that the user saves in the data-scraping window', async () => {
  const detail = { ...createRecord('far'), commonSubType: 'batch' }
  await openLibrary({ main: [] }, { '/api/robot/element/detail': detail })
  const open = vi.spyOn(windowManager, 'createWindow').mockResolvedValue(1)
  const edit = editElement('far')
  await expect.poll(() => open.mock.calls[0]?.[0].url).toMatch(/elementId=far&isEdit=true$/)
  eventBus_default.$emit('batch-done', { data: 'new', value: 'Prices' })
  eventBus_default.$emit('batch-close')
  expect(await edit).toEqual(reference('new', 'Prices'))
})

test('if recorded elements have the same tag and text, each element gets a different name', async () => {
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
