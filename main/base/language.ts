import type { Language } from '@common/app'

/**
 * Language of the tray menu, and of the dialogs that Electron's main process opens. The page of the main
 * window sets this language.
 */
let language: Language = 'zh-CN'

/** Sets the language of the tray menu and of dialogs. Returns whether the language has changed. */
export function setLanguage(chosen: Language): boolean {
  const isNew = chosen !== language
  language = chosen
  return isNew
}

/**
 * Returns one of the two texts, depending on the current language. For the tray menu, and for dialogs that
 * Electron's main process opens.
 */
export const t = (chinese: string, english: string) => (language === 'zh-CN' ? chinese : english)
