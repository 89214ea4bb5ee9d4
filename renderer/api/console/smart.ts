import { post } from '../request'
import type { AtomDefinition } from './atoms'

export type SmartType = 'web_auto' | 'data_process'

export interface SmartChatTurn {
  role: 'user' | 'assistant'
  content: string
}

/** What the engine reads from a smart component's code. */
export interface SmartMeta extends Omit<AtomDefinition, 'key' | 'version'> {
  packages?: string[]
}

export interface SmartCompVersion extends SmartMeta {
  version: number
  /** Missing until the component is first saved. */
  key?: string
  alias: string
  smartType: SmartType
  smartCode: string
  createTime: number
  updateTime?: number
  detail: { packages: string[]; elements: unknown[]; chatHistory: SmartChatTurn[] }
}

export interface SmartComponent {
  robotId: string
  smartId: string
  smartType: SmartType
  detail: { versionList: SmartCompVersion[] }
}

type ChatAnswer = { choices?: { message?: { content?: string } }[] } | null

/** Answers the id under which the component is stored; a new one has none yet. */
export const smartSave = async (component: Omit<SmartComponent, 'smartId'> & { smartId?: string }) =>
  (await post<{ smartId: string }>('/api/robot/smart/save', component)).smartId
export const smartDetailAll = (component: { robotId: string; smartId: string }) =>
  post<SmartComponent | null>('/api/robot/smart/detail/all', component)
export const smartChat = async (question: object) =>
  (await post<ChatAnswer>('/api/rpa-ai-service/smart/chat', { ...question, chatHistory: [] }))?.choices?.[0]
    ?.message?.content ?? ''
