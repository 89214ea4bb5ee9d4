import type { RequestOptions } from '@/foundation/transport/envelope'
import { http_default } from '@/foundation/transport/http'
import { getResponseData, longTransfer } from '../request'

/** Creates a function that uploads a file and resolves to the id of the file. */
const upload = (path: string) => (fields: { file: Blob }, options?: RequestOptions) =>
  getResponseData(http_default.postFormData<string>(path, fields, { ...longTransfer, ...options }))

export const uploadFile = upload('/api/resource/file/upload')
export const uploadVideo = upload('/api/resource/file/upload-video')
