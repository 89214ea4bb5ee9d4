const OPENING = '```smart_code'
const COMPLETE_BLOCK = /```smart_code[^\S\n]*\n([^]*?)```/

/**
 * Splits an answer of the language model into its text and its first block of code. Also works while the
 * answer is still being received: `isOpen` is true if a block of code has begun, but isn't complete yet.
 */
export function splitAnswer(answer: string): { text: string; code: string; isOpen: boolean } {
  const code = COMPLETE_BLOCK.exec(answer)?.[1]?.trim() ?? ''
  if (code) return { text: answer.replace(COMPLETE_BLOCK, '').trim(), code, isOpen: false }
  const opening = answer.indexOf(OPENING)
  return { text: opening < 0 ? answer : answer.slice(0, opening).trim(), code, isOpen: opening >= 0 }
}
