import type { FastifyRequest } from 'fastify'

/** A text for the user in both languages of the client. */
export interface Bilingual {
  'zh-CN': string
  'en-US': string
}

export type Language = keyof Bilingual

export const t = (chinese: string, english: string): Bilingual => ({ 'zh-CN': chinese, 'en-US': english })

/** Returns the user's language, which the client sends in a header of every request. */
export function getRequestLanguage(request: FastifyRequest): Language {
  return request.headers['accept-language']?.startsWith('en') ? 'en-US' : 'zh-CN'
}

export function translateForUser(request: FastifyRequest, text: Bilingual): string {
  return text[getRequestLanguage(request)]
}

/**
 * Converts a value to JSON. Every bilingual text in the value, at any depth, is replaced by the text in the
 * given language.
 */
export function stringifyTranslated(language: Language, value: unknown): string {
  return JSON.stringify(value, (_, part) => part?.[language] ?? part)
}
