import { readEngineFile } from '@/api/engine/files'
import { parseJson } from '@/foundation/helpers/parse-json'
import { requestErrorOf } from '@/foundation/transport/request-error'
import { isPlainObject } from 'es-toolkit'

/** Longer than any refusal, and no work to look through. */
const LOOKED_THROUGH = 10_000

/** A file that a run has left. The engine may send a refusal in its place, under the same status. */
export async function readRunFile(path: string): Promise<Blob> {
  const file = await readEngineFile(path)
  const content = file.size < LOOKED_THROUGH ? parseJson(await file.text()) : undefined
  if (isPlainObject(content) && 'code' in content) throw requestErrorOf(content)
  return file
}
