import { language } from '@/foundation/i18n/i18n'
import type * as Monaco from './monaco'

/**
 * Loads Monaco, the code editor, with menus in the current language. Monaco can't change the language of its
 * menus later, unless the page is reloaded.
 */
export async function loadMonaco(): Promise<typeof Monaco> {
  if (language.value === 'zh-CN') await import('monaco-editor/nls/lang/zh-cn')
  return import('./monaco')
}
