/** A group of elements or images of a robot. `elementType` is "common" for elements, and "cv" for images. */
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
  /** The description by which a run finds the element again, as JSON text. */
  elementData: string
}
