import { type Language, t } from '../../base/language'
import type { Arguments } from '../../http/arguments'

/** What stands in for the model's answer to a question. */
export type SampleAnswer = (question: Arguments, language: Language) => string

/** Stands in every answer. */
export const SAMPLE_NOTE = t(
  '这是沙箱的示例回答：沙箱里没有大模型，真正的回答需要真实引擎。',
  "This is the sandbox's sample: it has no model, and a real answer takes the real engine.",
)
