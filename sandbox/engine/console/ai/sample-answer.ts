import { type Language, t } from '../../base/language'
import type { Arguments } from '../../http/arguments'

/** A function that returns a sample answer to a question, because the sandbox has no language model. */
export type CreateSampleAnswer = (question: Arguments, language: Language) => string

/** Each sample answer begins with this note, so that nobody takes it for the answer of a language model. */
export const SAMPLE_NOTE = t(
  '这是沙箱的示例回答：沙箱里没有大模型，真正的回答需要真实引擎。',
  "This is the sandbox's sample: it has no model, and a real answer takes the real engine.",
)
