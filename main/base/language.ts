import type { Language } from '@common/app'

/** That of the main window, once its page has told it. */
let language: Language = 'zh-CN'

/** Answers whether it is another one than before. */
export function setLanguage(chosen: Language): boolean {
  const isNew = chosen !== language
  language = chosen
  return isNew
}

/** A text of the shell's own menus and boxes. */
export const t = (chinese: string, english: string) => (language === 'zh-CN' ? chinese : english)
