import type { Snapshots } from '@common/picker-protocol'
import type { ElementRecord } from '@/api/console/elements'
import { uploadFile } from '@/api/console/uploads'
import {
  addBase64Prefix,
  dataUrlToFile,
  isBase64Image,
  removeBase64Prefix,
} from '@/foundation/helpers/data-urls'

/**
 * An element or image that the user is editing. The URLs of pictures that aren't uploaded yet are data URLs.
 */
export interface Draft<Data> extends Omit<ElementRecord, 'id' | 'elementData'> {
  id?: string
  data: Data
}

type Pictures = Pick<ElementRecord, 'imageUrl' | 'parentImageUrl' | 'imageId' | 'parentImageId'>

export const noSnapshots: Snapshots = { self: '', parent: '' }

export const getPickedPictures = ({ img }: { img?: Snapshots }): Pictures => ({
  imageUrl: img?.self ? addBase64Prefix(img.self) : '',
  parentImageUrl: img?.parent ? addBase64Prefix(img.parent) : '',
  imageId: '',
  parentImageId: '',
})

const snapshotsOf = ({ imageUrl, parentImageUrl }: Pictures, form: (url: string) => string): Snapshots => ({
  self: form(imageUrl ?? ''),
  parent: form(parentImageUrl ?? ''),
})

export const toEngineSnapshots = (pictures: Pictures): Snapshots => snapshotsOf(pictures, removeBase64Prefix)

/**
 * Returns the URLs of the pictures to store in the data of an element. New pictures are left out, because
 * they are uploaded separately.
 */
export const toStoredSnapshots = (pictures: Pictures): Snapshots =>
  snapshotsOf(pictures, (url) => (isBase64Image(url) ? '' : url))

async function upload(fileName: string, url?: string, storedId?: string): Promise<string | undefined> {
  return url && isBase64Image(url) ? uploadFile({ file: dataUrlToFile(url, fileName) }) : storedId
}

/**
 * Uploads the picture of an element and the picture of its surroundings, and returns the ids of both. A
 * picture that was uploaded before keeps its id.
 */
export async function uploadPictures(pictures: Pictures, fileName = 'image') {
  const [imageId, parentImageId] = await Promise.all([
    upload(`${fileName}.png`, pictures.imageUrl, pictures.imageId),
    upload(`parent_${fileName}.png`, pictures.parentImageUrl, pictures.parentImageId),
  ])
  return { imageId, parentImageId }
}

/**
 * Uploads the new pictures of an edited element or image. Returns the element in the form in which it is sent
 * to the server.
 */
export async function createElementRecord({ data, ...fields }: Draft<object>) {
  const ids = await uploadPictures(fields, fields.id)
  return { ...fields, ...ids, elementData: JSON.stringify(data) }
}
