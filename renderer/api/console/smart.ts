import { RELOGIN_CODES } from '@/foundation/transport/codes'
import { reLogin } from '@/foundation/transport/env'
import { post, quiet } from '../request'
import type { AtomDefinition } from './atoms'
import { askModel, type AnswerReader } from './model-stream'

export type SmartType = 'web_auto' | 'data_process'

/** An element that a question names. */
export interface ElementRef {
  name: string
  /** Relative to the engine's address. */
  imageUrl: string
  xpath: string
  outerHtml: string
  /** In the robot's library; empty until the element is picked. */
  elementId: string
}

export interface PromptRequest {
  user: string
  elements: ElementRef[]
}

/** What the model knows a repair by, in every language. */
export const REPAIR_REQUEST = '修复'

interface RepairRequest {
  /** Begins with `REPAIR_REQUEST`. */
  user: string
  needFix: true
  fixInfo: { consoleLog: string; traceback: string }
  currentCode: string
}

export type SmartChatRequest = { sceneCode: `smart_${SmartType}` } & (
  (PromptRequest & { chatHistory: SmartChatTurn[] }) | RepairRequest
)

export interface SmartAnswer {
  /** Without the code. */
  text: string
  status?: 'generating' | 'completed'
  smartCode?: string
  /** The one that was made of this answer. */
  version?: number
  /** The seconds that the code took. */
  duration?: number
}

export type SmartChatTurn =
  { role: 'user'; content: SmartChatRequest } | { role: 'assistant'; content: SmartAnswer }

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
  detail?: { packages?: string[]; elements?: unknown[]; chatHistory?: SmartChatTurn[] }
}

export interface SmartComponent {
  robotId: string
  smartId: string
  smartType: SmartType
  detail: { versionList: SmartCompVersion[] }
}

type ChatAnswer = { choices?: { message?: { content?: string } }[] } | null

/** A model takes longer than other services. */
const slowModel = { timeout: 120_000 }

/** Answers the id under which the component is stored; that of a new one is empty. */
export const smartSave = async (component: SmartComponent) =>
  (await post<{ smartId: string }>('/api/robot/smart/save', component)).smartId
export const smartDetailAll = (component: { robotId: string; smartId: string }) =>
  post<SmartComponent | null>('/api/robot/smart/detail/all', component)
export const smartChat = async (question: PromptRequest & { sceneCode: 'smart_optimize_input' }) =>
  (await post<ChatAnswer>('/api/rpa-ai-service/smart/chat', { ...question, chatHistory: [] }, slowModel))
    ?.choices?.[0]?.message?.content ?? ''
export const smartChatStream = (question: SmartChatRequest, reader: AnswerReader) =>
  askModel('/rpa-ai-service/smart/chat/stream', question, reader).catch((failure) => {
    // The HTTP client, which leads to the sign-in otherwise, sees no streams.
    if (RELOGIN_CODES.includes(failure.cause?.code)) reLogin({ config: quiet, data: failure.cause })
    throw failure
  })
