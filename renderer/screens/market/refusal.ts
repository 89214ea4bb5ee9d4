import { isPlainObject } from 'es-toolkit'

/** What a failed request says. For some codes the client rejects with the whole answer, the envelope inside it. */
export function refusalOf(failure: unknown): { code: string; text: string } {
  if (failure instanceof Error) return { code: '', text: failure.message }
  if (!isPlainObject(failure)) return { code: '', text: '' }
  if (!('code' in failure)) return refusalOf(failure.data)
  return { code: String(failure.code), text: String(failure.message || failure.msg || '') }
}
