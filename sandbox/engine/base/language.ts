import type { FastifyRequest } from 'fastify'

/** A text that a page shows to its user. */
export interface Bilingual {
  'zh-CN': string
  'en-US': string
}

export type Language = keyof Bilingual

export const t = (chinese: string, english: string): Bilingual => ({ 'zh-CN': chinese, 'en-US': english })

/** Pages name their language on every request. */
export function languageOf(request: FastifyRequest): Language {
  return request.headers['accept-language']?.startsWith('en') ? 'en-US' : 'zh-CN'
}

export function inLanguageOf(request: FastifyRequest, text: Bilingual): string {
  return text[languageOf(request)]
}

/** JSON text in which each bilingual text, however deep, stands in one language. */
export function jsonInLanguage(language: Language, value: unknown): string {
  return JSON.stringify(value, (_, part) => part?.[language] ?? part)
}
