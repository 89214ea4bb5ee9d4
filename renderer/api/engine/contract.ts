import { noTimeout, resolveToList, post } from '../request'

export interface ExtractedElement {
  key: string
  name: string
  content: string
}

/**
 * Extracts data from a contract, so that the user can test the parameters of an action. `inputs` contains
 * these parameters by their keys. There is no time limit, because the engine has to read the whole document.
 */
export const validateContract = (inputs: Record<string, unknown>) =>
  resolveToList(post<ExtractedElement[] | null>('/scheduler/validate/contract', inputs, noTimeout))
