/** Screen and web elements are "common", pictures to be found on the screen are "cv". */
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
  /** Uploaded pictures of the element and of what surrounds it. */
  imageId: string
  parentImageId: string
  /** What the picker has found, as JSON text. */
  elementData: string
}
