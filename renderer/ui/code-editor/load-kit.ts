import { language } from '@/foundation/i18n/i18n'

/** The editor reads the texts of its menus as it loads, and keeps them for the life of the page. */
export async function loadKit() {
  if (language.value === 'zh-CN') await import('monaco-editor/nls/lang/zh-cn')
  return import('./kit')
}
