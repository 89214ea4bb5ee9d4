import { getApiBaseUrl } from '@/foundation/transport/env'

export interface UploadEntry {
  /** The stored file's id; until it is stored, one of the form's own. */
  uid: string
  name: string
  status: 'uploading' | 'success' | 'error'
  percent?: number
  /** Until it is stored. */
  file?: File
  url?: string
}

export const downloadUrl = (fileId: string) =>
  `${getApiBaseUrl()}/resource/file/download?fileId=${encodeURIComponent(fileId)}`

export const storedEntry = (uid: string, name: string): UploadEntry => ({
  uid,
  name,
  status: 'success',
  url: downloadUrl(uid),
})
