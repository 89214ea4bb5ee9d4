import { readBlobAsText } from '@/foundation/helpers/files'
import { parseJson } from '@/foundation/helpers/parse-json'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { http_default } from '@/foundation/transport/http'
import { toRequestError } from '@/foundation/transport/request-error'
import { isPlainObject } from 'es-toolkit'
import { getResponseData, longTransfer, post, quiet } from '../request'

/** The smallest size in bytes at which a response is certainly a file, and not an error message. */
const MIN_FILE_SIZE = 10_000

/**
 * Throws an error if the engine has sent an error message instead of the file. The HTTP status doesn't show
 * the difference.
 */
async function checkForError(file: Blob): Promise<Blob> {
  const content = file.size < MIN_FILE_SIZE ? parseJson(await readBlobAsText(file)) : undefined
  const isEnvelope =
    isPlainObject(content) &&
    'code' in content &&
    ['data', 'message', 'msg'].some((field) => field in content)
  if (isEnvelope) throw toRequestError(content)
  return file
}

/** Reads a file on this computer. A relative path starts in the engine's working folder. */
export const readEngineFile = async (path: string) =>
  checkForError(
    await getResponseData(
      http_default.postBlob('/scheduler/file/read', { path }, { ...quiet, ...longTransfer }),
    ),
  )
export const writeEngineFile = (
  file: { path: string; mode: 'w' | 'a'; content: string },
  options?: RequestOptions,
) => post('/scheduler/file/write', file, { ...longTransfer, ...options })
