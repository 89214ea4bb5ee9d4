import { noTimeout, orEmptyList, post } from '../request'

export interface ExtractedElement {
  key: string
  name: string
  content: string
}

/**
 * Tests the extraction of data from a contract. `inputs` contains the parameters of the atom by their keys.
 * There is no time limit, because the engine has to read the whole document.
 */
export const validateContract = (inputs: Record<string, unknown>) =>
  orEmptyList(post<ExtractedElement[] | null>('/scheduler/validate/contract', inputs, noTimeout))
