import type { RequestOptions } from '@/foundation/transport/envelope'
import { asRecord, orNoRows, post, postQuery } from '../request'

/** Screen and web elements are "common", pictures to be found on the screen are "cv". */
export type ElementType = 'common' | 'cv'

export interface ElementRecord {
  id: string
  name: string
  /** A picture to show in place of the usual icon. */
  icon?: string
  /** "batch" is a definition of the data-scraping window. */
  commonSubType?: 'single' | 'batch' | ''
  /** Uploaded pictures of the element and of what surrounds it. */
  imageId?: string
  parentImageId?: string
  /** Paths on the service. */
  imageUrl?: string
  parentImageUrl?: string
  /** What the picker has found, as JSON text. */
  elementData: string
}

export interface ElementGroup {
  id: string
  name: string
  icon?: string
  elements?: ElementRecord[] | null
}

/** The code with which the service refuses the name of an image. */
export const IMAGE_NAME_TAKEN = '600000'

type Robot = { robotId: string }
type Group = Robot & { groupId: string }
type Element = Robot & { elementId: string }
type GroupName = { groupName: string; elementType: ElementType }
type ElementFields = Pick<ElementRecord, 'name'> & Partial<ElementRecord>

export const createGroup = (group: Robot & GroupName) => postQuery('/api/robot/group/create', group)
export const renameGroup = (group: Group & GroupName) => post('/api/robot/group/rename', group)
export const deleteGroup = (group: Group) => postQuery('/api/robot/group/delete', group)

export const getAllElements = (query: Robot & { elementType: ElementType }, options?: RequestOptions) =>
  orNoRows(postQuery<ElementGroup[] | null>('/api/robot/element/all', query, options))
export const getElementDetail = (element: Element) =>
  postQuery<ElementRecord>('/api/robot/element/detail', element)
export const createElement = (
  element: Robot & { type: ElementType; groupName?: string; element: ElementFields },
) => asRecord(post<{ elementId: string }>('/api/robot/element/create', element))
/** Only an image comes with its type and its group. */
export const updateElement = (
  element: Robot & { type?: ElementType; groupName?: string; element: ElementFields & { id: string } },
) => post('/api/robot/element/update', element)
export const moveElement = (element: Element & Group) => postQuery('/api/robot/element/move', element)
export const deleteElement = (element: Element) => postQuery('/api/robot/element/delete', element)
export const copyElement = (element: Element) =>
  asRecord(postQuery<{ elementId: string }>('/api/robot/element/copy', element))
export const createImageName = (robot: Robot) =>
  postQuery<string>('/api/robot/element/image/create-name', robot)
