import { orNoRows, post } from '../request'

export interface ExtractedElement {
  key: string
  name: string
  content: string
}

/** Tries an extraction with the inputs of its atom, by their keys. */
export const validateContract = (inputs: Record<string, unknown>) =>
  orNoRows(post<ExtractedElement[] | null>('/scheduler/validate/contract', inputs))
