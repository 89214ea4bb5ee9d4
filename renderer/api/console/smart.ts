import { RELOGIN_CODES } from '@/foundation/transport/codes'
import { reLogin } from '@/foundation/transport/env'
import { post, quiet } from '../request'
import type { AtomDefinition } from './atoms'
import { askModel, type AnswerReader } from './model-stream'

export type SmartType = 'web_auto' | 'data_process'

/** An element to which a question to the language model refers. */
export interface ElementRef {
  name: string
  /** The path of the element's image on the local service. */
  imageUrl: string
  xpath: string
  outerHtml: string
  /**
   * The id of the element in the element library of the robot. Empty until the user has picked the element.
   */
  elementId: string
}

export interface PromptRequest {
  user: string
  elements: ElementRef[]
}

/**
 * The first word of a request to repair code. The language model expects this word in every language of the
 * client.
 */
export const REPAIR_REQUEST = '修复'

interface RepairRequest {
  /** The text of the request, which begins with `REPAIR_REQUEST`. */
  user: string
  needFix: true
  fixInfo: { consoleLog: string; traceback: string }
  currentCode: string
}

export type SmartChatRequest = { sceneCode: `smart_${SmartType}` } & (
  (PromptRequest & { chatHistory: SmartChatTurn[] }) | RepairRequest
)

export interface SmartAnswer {
  /** The answer of the language model without the code. */
  text: string
  status?: 'generating' | 'completed'
  smartCode?: string
  /** The number of the component version that was created from this answer. */
  version?: number
  /** How many seconds the language model needed for the code. */
  duration?: number
}

export type SmartChatTurn =
  { role: 'user'; content: SmartChatRequest } | { role: 'assistant'; content: SmartAnswer }

/** The description of a smart component, which the engine reads from the code of the component. */
export interface SmartMeta extends Omit<AtomDefinition, 'key' | 'version'> {
  packages?: string[]
}

export interface SmartCompVersion extends SmartMeta {
  version: number
  /** The key of the component as an atom. Undefined until the component was saved for the first time. */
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

/** Request options with a longer time limit, because language models respond slowly. */
const slowModel = { timeout: 120_000 }

/** Saves a smart component and resolves to its id. A new component gets its id from the service. */
export const smartSave = async (component: SmartComponent) =>
  (await post<{ smartId: string }>('/api/robot/smart/save', component)).smartId
export const smartDetailAll = (component: { robotId: string; smartId: string }) =>
  post<SmartComponent | null>('/api/robot/smart/detail/all', component)
export const smartChat = async (question: PromptRequest & { sceneCode: 'smart_optimize_input' }) =>
  (await post<ChatAnswer>('/api/rpa-ai-service/smart/chat', { ...question, chatHistory: [] }, slowModel))
    ?.choices?.[0]?.message?.content ?? ''
export const streamSmartAnswer = (question: SmartChatRequest, reader: AnswerReader) =>
  askModel('/rpa-ai-service/smart/chat/stream', question, reader).catch((failure) => {
    // Open the sign-in page if the session has expired. The HTTP client does this for all other requests, but
    // streams don't use it.
    if (RELOGIN_CODES.includes(failure.cause?.code)) reLogin({ config: quiet, data: failure.cause })
    throw failure
  })
