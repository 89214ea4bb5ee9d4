import { askModel, type AnswerReader } from './model-stream'

export interface ChatMessage {
  role: 'system' | 'user' | 'assistant'
  content: string
}

export const chatCompletions = (
  question: { messages: ChatMessage[]; model?: string },
  reader: AnswerReader,
) => askModel('/rpa-ai-service/v1/chat/completions', { ...question, stream: true }, reader)
