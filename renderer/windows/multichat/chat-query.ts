import type { SubWindowReply } from '@common/run-protocol'

const DEFAULT_MAX_TURNS = 20

export interface MultiChatQuery {
  /** The path of the file that the chat is about. Empty for a chat without a file. */
  filePath: string
  title: string
  canSave: boolean
  maxTurns: number
  questions: string[]
  model: string
  /**
   * Identifies the running robot that has opened this chat and waits for the result. This object is sent
   * back together with the selected answers.
   */
  reply: SubWindowReply
  isDraft: boolean
}

export function readChatSettings(queryString: string): MultiChatQuery {
  const query = new URLSearchParams(queryString)
  const text = (key: string) => query.get(key) ?? ''
  return {
    filePath: text('file_path'),
    title: text('title'),
    canSave: text('is_save') === '1',
    maxTurns: Number(text('max_turns')) || DEFAULT_MAX_TURNS,
    questions: text('questions').split('$-$').filter(Boolean),
    model: text('model'),
    reply: JSON.parse(text('reply') || '{}'),
    isDraft: text('draft') === '1',
  }
}
