import type { RequestOptions } from '@/foundation/transport/envelope'
import { expectObject, orEmptyList, post, postWithQuery } from '../request'

/**
 * "common" stands for elements of windows and web pages, "cv" for images that are searched for on the screen.
 */
export type ElementType = 'common' | 'cv'

export interface ElementRecord {
  id: string
  name: string
  /** An image that is shown instead of the default icon. */
  icon?: string
  /** "batch" stands for an element that was created for data scraping. */
  commonSubType?: 'single' | 'batch' | ''
  /**
   * The id of the uploaded image that shows the element. The image `parentImageId` also shows what surrounds
   * the element.
   */
  imageId?: string
  parentImageId?: string
  /**
   * The path of the image that shows the element, on the local service. The image `parentImageUrl` also shows
   * what surrounds the element.
   */
  imageUrl?: string
  parentImageUrl?: string
  /**
   * The description of the element that was created during picking, as JSON text. Robots use it to find the
   * element again.
   */
  elementData: string
}

export interface ElementGroup {
  id: string
  name: string
  icon?: string
  elements?: ElementRecord[] | null
}

/** The result code of the service if another image already has this name. */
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
  orEmptyList(postWithQuery<ElementGroup[] | null>('/api/robot/element/all', query, options))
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
