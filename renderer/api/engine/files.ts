import type { RequestOptions } from '@/foundation/transport/envelope'
import { http_default } from '@/foundation/transport/http'
import { longTransfer, post, quiet } from '../request'

/** A relative path lies in the engine's work folder. */
export const readEngineFile = async (path: string) =>
  (await http_default.postBlob('/scheduler/file/read', { path }, { ...quiet, ...longTransfer })).data
export const writeEngineFile = (
  file: { path: string; mode: 'w' | 'a'; content: string },
  options?: RequestOptions,
) => post('/scheduler/file/write', file, { ...longTransfer, ...options })
