import { readBlobAsText } from '@/foundation/helpers/files'
import { parseJson } from '@/foundation/helpers/parse-json'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { http_default } from '@/foundation/transport/http'
import { requestErrorOf } from '@/foundation/transport/request-error'
import { isPlainObject } from 'es-toolkit'
import { dataOf, longTransfer, post, quiet } from '../request'

/** Longer than any refusal, and no work to look through. */
const LOOKED_THROUGH = 10_000

/** The engine may send a refusal in place of the bytes, under the same status. */
async function withoutRefusal(file: Blob): Promise<Blob> {
  const content = file.size < LOOKED_THROUGH ? parseJson(await readBlobAsText(file)) : undefined
  const isEnvelope =
    isPlainObject(content) &&
    'code' in content &&
    ['data', 'message', 'msg'].some((field) => field in content)
  if (isEnvelope) throw requestErrorOf(content)
  return file
}

/** A relative path lies in the engine's work folder. */
export const readEngineFile = async (path: string) =>
  withoutRefusal(
    await dataOf(http_default.postBlob('/scheduler/file/read', { path }, { ...quiet, ...longTransfer })),
  )
export const writeEngineFile = (
  file: { path: string; mode: 'w' | 'a'; content: string },
  options?: RequestOptions,
) => post('/scheduler/file/write', file, { ...longTransfer, ...options })
