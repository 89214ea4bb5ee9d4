import { get, resolveToList, post } from '../request'

export interface Credential {
  /** The name under which the engine stores the password. */
  name: string
  password?: string
}

export const getCredentialList = () => resolveToList(get<Credential[] | null>('/scheduler/credential/list'))
export const createCredential = ({ name, password }: Credential) =>
  post('/scheduler/credential/create', { name, password })
export const deleteCredential = (credential: { name: string }) =>
  post('/scheduler/credential/delete', credential)
export const checkCredentialExists = async (name: string) =>
  (await get<{ exists?: boolean } | null>('/scheduler/credential/exists', { name }))?.exists === true
