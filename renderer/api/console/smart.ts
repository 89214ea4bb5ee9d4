import { RELOGIN_CODES } from '@/foundation/transport/codes'
import { reLogin } from '@/foundation/transport/env'
import { post, quiet } from '../request'
import type { AtomDefinition } from './atoms'
import { askModel, type AnswerReader } from './model-stream'

export type SmartType = 'web_auto' | 'data_process'

/**
 * An element of a window or web page, such as a button, that the user mentions in a question to the language
 * model.
 */
export interface ElementRef {
  name: string
  /** The path of the element's picture on the engine's local server. */
  imageUrl: string
  xpath: string
  outerHtml: string
  /**
   * The id of the element, or an empty text as long as the user hasn't selected the element on the screen.
   */
  elementId: string
}

export interface PromptRequest {
  user: string
  elements: ElementRef[]
}

/**
 * The Chinese word for "repair". If the language model has to repair code, the question must begin with this
 * word, even if the user works in another language.
 */
export const REPAIR_REQUEST = '修复'

interface RepairRequest {
  /** The question to the language model. It begins with `REPAIR_REQUEST`. */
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
  /** The version of the smart component that was created from this answer. */
  version?: number
  /** How many seconds the language model needed for the code. */
  duration?: number
}

export type SmartChatTurn =
  { role: 'user'; content: SmartChatRequest } | { role: 'assistant'; content: SmartAnswer }

/**
 * The title and the parameters of a smart component, an action whose Python code a language model has
 * written. The engine reads this description from the Python code.
 */
export interface SmartMeta extends Omit<AtomDefinition, 'key' | 'version'> {
  packages?: string[]
}

export interface SmartCompVersion extends SmartMeta {
  version: number
  /**
   * The key under which flows use the smart component as an action. Undefined until the component was saved
   * for the first time.
   */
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

/**
 * Saves a smart component, and resolves to its id. The server creates this id when a new component is saved.
 */
export const smartSave = async (component: SmartComponent) =>
  (await post<{ smartId: string }>('/api/robot/smart/save', component)).smartId
export const smartDetailAll = (component: { robotId: string; smartId: string }) =>
  post<SmartComponent | null>('/api/robot/smart/detail/all', component)
export const smartChat = async (question: PromptRequest & { sceneCode: 'smart_optimize_input' }) =>
  (await post<ChatAnswer>('/api/rpa-ai-service/smart/chat', { ...question, chatHistory: [] }, slowModel))
    ?.choices?.[0]?.message?.content ?? ''
export const streamSmartComponentAnswer = (question: SmartChatRequest, reader: AnswerReader): Promise<void> =>
  askModel('/rpa-ai-service/smart/chat/stream', question, reader).catch((failure) => {
    // Open the sign-in page if the session has expired. The HTTP client does this for all other requests, but
    // streams don't use it.
    if (RELOGIN_CODES.includes(failure.cause?.code)) reLogin({ config: quiet, data: failure.cause })
    throw failure
  })
