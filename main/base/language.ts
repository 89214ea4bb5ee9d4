import type { Language } from '@common/app'

/** Language of the shell's menus and dialogs. The page in the main window sets it. */
let language: Language = 'zh-CN'

/** Sets the language. Returns whether it differs from the previous one. */
export function setLanguage(chosen: Language): boolean {
  const isNew = chosen !== language
  language = chosen
  return isNew
}

/** Returns the text in the current language, for the shell's own menus and dialogs. */
export const t = (chinese: string, english: string) => (language === 'zh-CN' ? chinese : english)
