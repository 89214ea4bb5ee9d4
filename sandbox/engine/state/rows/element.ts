/**
 * A group of elements (such as buttons) or images that a robot can find on the screen. `elementType` is
 * "common" for elements, and "cv" for images.
 */
export interface ElementGroup {
  robotId: string
  elementType: string
  name: string
}

export interface PickedElement {
  groupId: string
  name: string
  icon: string
  commonSubType: string
  /** Ids of two uploaded pictures: one of the element, and one of the area around it. */
  imageId: string
  parentImageId: string
  /** The description by which a running robot finds the element again, as JSON text. */
  elementData: string
}
