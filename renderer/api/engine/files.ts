import type { RequestOptions } from '@/foundation/transport/envelope'
import { http_default } from '@/foundation/transport/http'
import { dataOf, longTransfer, post, quiet } from '../request'

/** A relative path lies in the engine's work folder. */
export const readEngineFile = (path: string) =>
  dataOf(http_default.postBlob('/scheduler/file/read', { path }, { ...quiet, ...longTransfer }))
export const writeEngineFile = (
  file: { path: string; mode: 'w' | 'a'; content: string },
  options?: RequestOptions,
) => post('/scheduler/file/write', file, { ...longTransfer, ...options })
