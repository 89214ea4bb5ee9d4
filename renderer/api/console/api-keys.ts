import type { Paged } from '@/foundation/transport/envelope'
import { get, resolveToPage, post, type PageQuery } from '../request'

/** An API key, with which other programs can use the public API of the remote server. */
export interface ApiKeyRecord {
  id: string | number
  name: string
  /**
   * The secret text of the API key. In the list of all keys, the server may send only a part of this text.
   */
  api_key: string
  createTime: string
}

export interface AgentKey {
  name: string
  app_id: string
  api_key: string
  api_secret: string
}

export interface AgentKeyRecord extends AgentKey {
  id: string | number
}

const keys = '/api/rpa-openapi/api-keys'

export const getApiKeys = (page: Partial<PageQuery>) =>
  resolveToPage(get<Paged<ApiKeyRecord> | null>(`${keys}/get`, page))
/**
 * Creates an API key and resolves to it. The user must copy the key now, because the server doesn't send the
 * complete key again.
 */
export const createApiKey = (name: string) => post<{ api_key: string }>(`${keys}/create`, { name })
export const removeApiKey = (id: ApiKeyRecord['id']) => post(`${keys}/remove`, { id })

export const getAgentKeys = (page: Partial<PageQuery>) =>
  resolveToPage(get<Paged<AgentKeyRecord> | null>(`${keys}/get-velora`, page))
export const createAgentKey = (key: AgentKey) => post(`${keys}/create-velora`, key)
export const updateAgentKey = (key: AgentKeyRecord) => post(`${keys}/update-velora`, key)
export const removeAgentKey = (id: AgentKeyRecord['id']) => post(`${keys}/remove-velora`, { id })
