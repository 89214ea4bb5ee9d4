import { language } from '@/foundation/i18n/i18n'

/** Loads Monaco. The language of its menus can't be changed later, except by reloading the page. */
export async function loadMonaco() {
  if (language.value === 'zh-CN') await import('monaco-editor/nls/lang/zh-cn')
  return import('./monaco')
}
