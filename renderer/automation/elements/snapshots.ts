import type { Snapshots } from '@common/picker-protocol'
import type { ElementRecord } from '@/api/console/elements'
import { uploadFile } from '@/api/console/uploads'
import {
  addBase64Prefix,
  dataUrlToFile,
  isBase64Image,
  removeBase64Prefix,
} from '@/foundation/helpers/data-urls'

/** An element or image that is being edited. A picture that isn't uploaded yet is a data URL. */
export interface Draft<Data> extends Omit<ElementRecord, 'id' | 'elementData'> {
  id?: string
  data: Data
}

type Pictures = Pick<ElementRecord, 'imageUrl' | 'parentImageUrl' | 'imageId' | 'parentImageId'>

export const noSnapshots: Snapshots = { self: '', parent: '' }

export const freshPictures = ({ img }: { img?: Snapshots }): Pictures => ({
  imageUrl: img?.self ? addBase64Prefix(img.self) : '',
  parentImageUrl: img?.parent ? addBase64Prefix(img.parent) : '',
  imageId: '',
  parentImageId: '',
})

const snapshotsOf = ({ imageUrl, parentImageUrl }: Pictures, form: (url: string) => string): Snapshots => ({
  self: form(imageUrl ?? ''),
  parent: form(parentImageUrl ?? ''),
})

export const snapshotsForEngine = (pictures: Pictures) => snapshotsOf(pictures, removeBase64Prefix)

/** Fresh ones are uploaded beside the data. */
export const snapshotsForStorage = (pictures: Pictures) =>
  snapshotsOf(pictures, (url) => (isBase64Image(url) ? '' : url))

async function upload(fileName: string, url?: string, storedId?: string): Promise<string | undefined> {
  return url && isBase64Image(url) ? uploadFile({ file: dataUrlToFile(url, fileName) }) : storedId
}

/** Answers the ids of both pictures; one that is stored keeps its own, which may be unknown here. */
export async function uploadPictures(pictures: Pictures, name = 'image') {
  const [imageId, parentImageId] = await Promise.all([
    upload(`${name}.png`, pictures.imageUrl, pictures.imageId),
    upload(`parent_${name}.png`, pictures.parentImageUrl, pictures.parentImageId),
  ])
  return { imageId, parentImageId }
}

/** Uploads what is fresh, and answers the record to store. */
export async function recordOf({ data, ...fields }: Draft<object>) {
  const ids = await uploadPictures(fields, fields.id)
  return { ...fields, ...ids, elementData: JSON.stringify(data) }
}
