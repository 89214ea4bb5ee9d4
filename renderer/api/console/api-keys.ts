import type { Paged } from '@/foundation/transport/envelope'
import { get, orEmptyPage, post, type PageQuery } from '../request'

/** A key with which other programs can use the platform's public API. */
export interface ApiKeyRecord {
  id: string | number
  name: string
  /** The key itself. In lists, the service may send only a part of the key. */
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
  orEmptyPage(get<Paged<ApiKeyRecord> | null>(`${keys}/get`, page))
/** Creates a key. This is the only response that contains the complete key. */
export const createApiKey = (name: string) => post<{ api_key: string }>(`${keys}/create`, { name })
export const removeApiKey = (id: ApiKeyRecord['id']) => post(`${keys}/remove`, { id })

export const getAgentKeys = (page: Partial<PageQuery>) =>
  orEmptyPage(get<Paged<AgentKeyRecord> | null>(`${keys}/get-velora`, page))
export const createAgentKey = (key: AgentKey) => post(`${keys}/create-velora`, key)
export const updateAgentKey = (key: AgentKeyRecord) => post(`${keys}/update-velora`, key)
export const removeAgentKey = (id: AgentKeyRecord['id']) => post(`${keys}/remove-velora`, { id })
