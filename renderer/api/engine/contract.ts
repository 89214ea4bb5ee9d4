import { noTimeout, orNoRows, post } from '../request'

export interface ExtractedElement {
  key: string
  name: string
  content: string
}

/** Tries an extraction with the inputs of its atom, by their keys. The whole document is read for it. */
export const validateContract = (inputs: Record<string, unknown>) =>
  orNoRows(post<ExtractedElement[] | null>('/scheduler/validate/contract', inputs, noTimeout))
