import type { FastifyRequest } from 'fastify'

/** A text that a page shows to its user. */
export interface Bilingual {
  'zh-CN': string
  'en-US': string
}

/** Pages name their language on every request. */
export function inLanguageOf(request: FastifyRequest, text: Bilingual): string {
  return text[request.headers['accept-language']?.startsWith('en') ? 'en-US' : 'zh-CN']
}
