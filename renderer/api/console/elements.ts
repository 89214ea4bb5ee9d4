import type { RequestOptions } from '@/foundation/transport/envelope'
import { expectObject, resolveToList, post, postWithQuery } from '../request'

/**
 * How a robot finds something on the screen: "common" stands for an element of a window or web page, which is
 * found by its stored path. "cv" stands for an image, which is found by its picture.
 */
export type ElementType = 'common' | 'cv'

export interface ElementRecord {
  id: string
  name: string
  /**
   * The URL of the icon that the list of elements displays for this element. Without a URL, the list displays
   * a default icon.
   */
  icon?: string
  /**
   * "single" stands for a single element, such as a button. "batch" stands for a table or list from which a
   * robot reads data.
   */
  commonSubType?: 'single' | 'batch' | ''
  /**
   * The id of the uploaded picture of the element. `parentImageId` is the id of a picture that also shows the
   * surroundings of the element.
   */
  imageId?: string
  parentImageId?: string
  /**
   * The path of the element's picture on the engine's local server. `parentImageUrl` is the path of the
   * picture that also shows the surroundings.
   */
  imageUrl?: string
  parentImageUrl?: string
  /**
   * A description of the element as JSON text, by which robots find the element on the screen. The engine
   * creates this description when the user selects the element.
   */
  elementData: string
}

export interface ElementGroup {
  id: string
  name: string
  icon?: string
  elements?: ElementRecord[] | null
}

/**
 * The result code with which the server refuses to save an image, because another image already has the same
 * name.
 */
export const IMAGE_NAME_TAKEN = '600000'

type Robot = { robotId: string }
type Group = Robot & { groupId: string }
type Element = Robot & { elementId: string }
type GroupName = { groupName: string; elementType: ElementType }
type ElementFields = Pick<ElementRecord, 'name'> & Partial<ElementRecord>

export const createGroup = (group: Robot & GroupName) => postWithQuery('/api/robot/group/create', group)
export const renameGroup = (group: Group & GroupName) => post('/api/robot/group/rename', group)
export const deleteGroup = (group: Group) => postWithQuery('/api/robot/group/delete', group)

export const getAllElements = (query: Robot & { elementType: ElementType }, options?: RequestOptions) =>
  resolveToList(postWithQuery<ElementGroup[] | null>('/api/robot/element/all', query, options))
export const getElementDetail = (element: Element) =>
  postWithQuery<ElementRecord>('/api/robot/element/detail', element)
export const createElement = (
  element: Robot & { type: ElementType; groupName?: string; element: ElementFields },
) => expectObject(post<{ elementId: string }>('/api/robot/element/create', element))
/** Changes an element or an image. `type` and `groupName` are only needed for images. */
export const updateElement = (
  element: Robot & { type?: ElementType; groupName?: string; element: ElementFields & { id: string } },
) => post('/api/robot/element/update', element)
export const moveElement = (element: Element & Group) => postWithQuery('/api/robot/element/move', element)
export const deleteElement = (element: Element) => postWithQuery('/api/robot/element/delete', element)
export const copyElement = (element: Element) =>
  expectObject(postWithQuery<{ elementId: string }>('/api/robot/element/copy', element))
export const createImageName = (robot: Robot) =>
  postWithQuery<string>('/api/robot/element/image/create-name', robot)
