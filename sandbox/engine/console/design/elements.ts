/*
 * Manages the groups and elements of a robot's libraries. A robot and an element type together
 * identify a library, its groups belong to it directly, and elements belong to it only through
 * their group. Handlers read the stored rows first, check names and pictures next and write last,
 * so a refused request changes nothing. Pictures are stored as uploads, and elements hold just
 * their ids.
 */
import { translateForUser, t } from '../../base/language'
import { findFreeName, assertNameNotTaken } from '../../base/names'
import type { Row } from '../../base/table'
import { createInvalidRequestError, type Arguments } from '../../http/arguments'
import type { ElementGroup, PickedElement } from '../../state/rows/element'
import type { ConsoleRequestGroup } from '../console-request-group'
import { getDownloadPath } from '../files/download-path'

const IMAGE_NAME_TAKEN = '600000'
const DEFAULT_GROUP = t('默认分组', 'Default group')

/**
 * Fills in the fields that a creation request omits. Updates don't use it, because there an
 * omitted field keeps its stored value.
 */
const NEW_ELEMENT = { icon: '', commonSubType: '', imageId: '', parentImageId: '', elementData: '' }

export const elementRequests: ConsoleRequestGroup = ({ post }, { state }) => {
  const { robots, groups, elements, uploads } = state

  // Has to run before the first write of a handler, since it can throw.
  function readDetails(element: Arguments) {
    const details = element.texts('icon', 'commonSubType', 'imageId', 'parentImageId', 'elementData')
    // `get` throws an error if a picture belongs to another workspace. Without this check, the picture would
    // be deleted there when the user deletes the element.
    for (const id of [details.imageId, details.parentImageId]) if (id) uploads.get(id)
    return details
  }

  const groupsOf = (robotId: string, elementType: string) =>
    groups.where((group) => group.robotId === robotId && group.elementType === elementType)

  /**
   * Returns the elements of all groups that belong to the same robot and have the same type as the given
   * group, for example all images of the robot.
   */
  const libraryOf = ({ robotId, elementType }: ElementGroup) => {
    // Elements don't store their robot or type, so the ids of the library's groups are collected
    // first.
    const ids = new Set(groupsOf(robotId, elementType).map(({ id }) => id))
    return elements.where(({ groupId }) => ids.has(groupId))
  }

  // Image names must be unique in the whole library, not just in one group. Elements of other
  // types may share a name. `ownId` lets an image keep its name in an update.
  const refuseTakenImageName = (name: string, group: ElementGroup, ownId?: string) => {
    if (group.elementType === 'cv') assertNameNotTaken(name, libraryOf(group), ownId, IMAGE_NAME_TAKEN)
  }

  // Adds what the row holds only as ids: the name of the group and the paths of the pictures. An
  // element without a picture gets an empty `imageUrl`.
  const toResponse = (element: Row<PickedElement>) => ({
    ...element,
    groupName: groups.get(element.groupId).name,
    imageUrl: getDownloadPath(element.imageId),
    parentImageUrl: getDownloadPath(element.parentImageId),
  })

  post('/api/robot/group/create', (args) => {
    const robotId = robots.get(args.text('robotId')).id
    const elementType = args.text('elementType')
    const name = args.text('groupName')
    assertNameNotTaken(name, groupsOf(robotId, elementType))
    groups.add({ robotId, elementType, name })
  })
  post('/api/robot/group/rename', (args) => {
    const { id, robotId, elementType } = groups.get(args.text('groupId'))
    const name = args.text('groupName')
    // The robot and type come from the stored group, so the name is compared within the group's
    // actual library. Its own id is left out, so saving an unchanged name works.
    assertNameNotTaken(name, groupsOf(robotId, elementType), id)
    groups.change(id, { name })
  })
  post('/api/robot/group/delete', (args) => groups.remove(args.text('groupId')))

  post('/api/robot/element/all', (args) =>
    groupsOf(robots.get(args.text('robotId')).id, args.text('elementType')).map(({ id, name }) => ({
      id,
      name,
      elements: elements.where(({ groupId }) => groupId === id).map(toResponse),
    })),
  )
  post('/api/robot/element/detail', (args) => toResponse(elements.get(args.text('elementId'))))
  post('/api/robot/element/create', (args, request) => {
    const robotId = robots.get(args.text('robotId')).id
    const elementType = args.text('type')
    const element = args.record('element')
    const name = element.text('name')
    // A missing or empty group name selects the default group. Its name depends on the language of
    // the request, so a Chinese and an English request can end up in two different default groups.
    const groupName = args.optionalText('groupName') || translateForUser(request, DEFAULT_GROUP)
    const newGroup = { robotId, elementType, name: groupName }
    const details = readDetails(element)
    // Both checks come before the group is added. Otherwise a refused element would leave an empty
    // group behind. The group needs no id yet, because its robot and type are enough to find the
    // library.
    refuseTakenImageName(name, newGroup)
    // Uses the group of this name if there is one and creates it otherwise, so clients needn't
    // create groups first.
    const group = groupsOf(robotId, elementType).find((row) => row.name === groupName) ?? groups.add(newGroup)
    return { elementId: elements.add({ ...NEW_ELEMENT, ...details, groupId: group.id, name }).id }
  })
  post('/api/robot/element/update', (args) => {
    const element = args.record('element')
    const { id, groupId, imageId } = elements.get(element.text('id'))
    const name = element.text('name')
    if (groups.get(groupId).elementType === 'common') {
      // An update can't change the library or the group, so a request that mentions them is
      // refused and not partly carried out. Changing the group is the task of `element/move`.
      if (args.value('type') !== undefined || args.value('groupName') !== undefined) {
        throw createInvalidRequestError('An element keeps its library and its group.')
      }
      // Only an explicitly empty `imageUrl` is refused, and only if the element has a picture.
      // Omitting the field is fine.
      if (imageId && element.value('imageUrl') === '') {
        throw createInvalidRequestError('The element would lose its picture.')
      }
    }
    refuseTakenImageName(name, groups.get(groupId), id)
    elements.change(id, { name, ...readDetails(element) })
  })
  post('/api/robot/element/move', (args) => {
    const { id, groupId } = elements.get(args.text('elementId'))
    const [from, to] = [groups.get(groupId), groups.get(args.text('groupId'))]
    // Groups of another robot or another type are refused, so an element can't leave its library
    // by moving.
    if (to.robotId !== from.robotId || to.elementType !== from.elementType) {
      throw createInvalidRequestError('The group belongs to another library.')
    }
    elements.change(id, { groupId: to.id })
  })
  post('/api/robot/element/copy', (args) => {
    const { id, name, groupId } = elements.get(args.text('elementId'))
    // The name has to be free in the whole library, not just in the group: a copy of input_1
    // becomes input_2, or a later number if that is taken. The copy stays in the same group.
    const copy = elements.copy(id, { name: findFreeName(name, libraryOf(groups.get(groupId))) })
    return { elementId: copy.id }
  })
  post('/api/robot/element/delete', (args) => elements.remove(args.text('elementId')))
  post('/api/robot/element/image/create-name', (args, request) => {
    const first = translateForUser(request, t('图像_1', 'image_1'))
    // `libraryOf` reads only the robot and the type, so the group's name is irrelevant here.
    return findFreeName(first, libraryOf({ robotId: args.text('robotId'), elementType: 'cv', name: '' }))
  })
}
