import { getApiBaseUrl } from '@/foundation/transport/env'

export interface UploadEntry {
  /** The id of the file on the server. Until the upload has finished, this is a temporary id. */
  uid: string
  name: string
  status: 'uploading' | 'success' | 'error'
  percent?: number
  /** The file to upload. Undefined if the upload has finished. */
  file?: File
  url?: string
}

export const getDownloadUrl = (fileId: string): string =>
  `${getApiBaseUrl()}/resource/file/download?fileId=${encodeURIComponent(fileId)}`

export const createUploadedEntry = (uid: string, name: string): UploadEntry => ({
  uid,
  name,
  status: 'success',
  url: getDownloadUrl(uid),
})
