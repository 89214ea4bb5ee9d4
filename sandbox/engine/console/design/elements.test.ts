/*
 * Tests the library of picked elements and images: shared pictures, unique image names, and the
 * borders between workspaces and between libraries. The tests use the same sample robot and
 * engine, so groups and elements created by one test are still there in the next. The helpers
 * upload a picture first and then pass its id to `create` as `imageId`.
 */
import { expect, test } from 'vitest'
import { SAMPLE_ROBOT_ID as robotId } from '../../samples/sample-workspace'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()

interface Group {
  id: string
  name: string
  elements: { id: string; name: string; imageUrl: string; elementData: string }[]
}

/**
 * The type selects the library: 'common' for picked elements, 'cv' for images.
 */
const groups = (elementType: string) =>
  engine.postQuery<Group[]>('/api/robot/element/all', { robotId, elementType })

/**
 * The content is plain text labelled as PNG, so a test can recognize the picture by its text after
 * downloading it. Returns the id of the file.
 */
async function upload(content: string): Promise<string> {
  const body = new FormData()
  body.append('file', new File([content], '截图 1.png', { type: 'image/png' }))
  const response = await fetch(engine.url('/api/resource/file/upload'), { method: 'POST', body })
  return (await response.json()).data
}

function create(
  type: string,
  groupName: string,
  element: Record<string, string>,
): Promise<{ elementId: string }> {
  return engine.post('/api/robot/element/create', { type, robotId, groupName, element })
}

test('if a group of elements is deleted, pictures that another group also uses are kept', async () => {
  const [ownPicture, sharedPicture] = [await upload('own picture'), await upload('shared picture')]
  await create('common', '浏览器', { name: 'button_1', imageId: ownPicture, elementData: '{}' })
  const { elementId } = await create('common', '浏览器', {
    name: 'input_1',
    imageId: sharedPicture,
    elementData: '{}',
  })
  // The second group must exist before the copy can move there, because moving doesn't create
  // groups.
  await engine.postQuery('/api/robot/group/create', { robotId, groupName: '备用', elementType: 'common' })
  // The copy starts in the group of its original, refers to the same picture and gets the next
  // free name, input_2.
  const copy = await engine.postQuery<{ elementId: string }>('/api/robot/element/copy', {
    robotId,
    elementId,
  })
  const [browser, spare] = await groups('common')
  await engine.postQuery('/api/robot/element/move', {
    robotId,
    elementId: copy.elementId,
    groupId: spare!.id,
  })
  // Deletes the original input_1 together with button_1. Only the moved copy still refers to the
  // shared picture.
  await engine.postQuery('/api/robot/group/delete', { robotId, groupId: browser!.id })

  const [remainingGroup, ...others] = await groups('common')
  expect(others).toEqual([])
  expect(remainingGroup).toMatchObject({ name: '备用', elements: [{ id: copy.elementId, name: 'input_2' }] })
  const picture = await fetch(engine.url(remainingGroup!.elements[0]!.imageUrl))
  expect(picture.headers.get('content-type')).toBe('image/png')
  expect(await picture.text()).toBe('shared picture')
  // No element uses this picture any more, so it must be gone.
  expect((await fetch(engine.url('/api/resource/file/download', { fileId: ownPicture }))).status).toBe(404)
})

test('two images of a robot cannot have the same name', async () => {
  const name = await engine.postQuery<string>('/api/robot/element/image/create-name', { robotId })
  const { elementId } = await create('cv', '', { name, elementData: '{"pos":{}}' })
  await expect(create('cv', '', { name })).rejects.toThrow('600000')
  // The first suggestion is in use by now, so the second request has to suggest a different name,
  // or this creation would fail.
  const other = await create('cv', '', {
    name: await engine.postQuery<string>('/api/robot/element/image/create-name', { robotId }),
  })
  const rename = (id: string, newName: string) =>
    engine.post('/api/robot/element/update', { robotId, element: { id, name: newName } })
  await expect(rename(other.elementId, name)).rejects.toThrow('600000')
  // The update sends only a name. The check below expects `elementData` to survive, so omitted
  // fields must not be reset.
  await rename(elementId, '登录按钮')
  const detail = await engine.postQuery('/api/robot/element/detail', { robotId, elementId })
  expect(detail).toMatchObject({ name: '登录按钮', elementData: '{"pos":{}}', imageUrl: '' })
})

test('an element cannot use a picture that was uploaded in another workspace', async () => {
  // Switches the workspace, so the picture belongs to a different one than the robot used below.
  await engine.enter('东方贸易')
  const foreign = await upload('foreign picture')
  await engine.enter('个人空间')
  await expect(create('common', '外来', { name: 'a', imageId: foreign })).rejects.toThrow()
  const { elementId } = await create('common', '自己', { name: 'b' })
  const element = { id: elementId, name: 'b', parentImageId: foreign }
  await expect(engine.post('/api/robot/element/update', { robotId, element })).rejects.toThrow()
  // The refused creation must not leave its new group behind, which requires the picture to be
  // checked before the group is added.
  expect((await groups('common')).map(({ name }) => name)).not.toContain('外来')

  // Creates a group in the image library. An element of the 'common' library must not be moved
  // into it.
  await create('cv', '', { name: 'picture' })
  const groupId = (await groups('cv'))[0]!.id
  await expect(engine.postQuery('/api/robot/element/move', { robotId, elementId, groupId })).rejects.toThrow()
})
