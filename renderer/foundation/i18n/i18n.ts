import type { Language } from '@common/app'
import i18next, { type ParseKeys, type TFunction } from 'i18next'
import LanguageDetector from 'i18next-browser-languagedetector'
import I18NextVue from 'i18next-vue'
import { readonly, shallowRef, watchEffect, type App } from 'vue'
import type zhCN from './locales/zh-CN.json'

type Texts<Table> = { [Key in keyof Table]: Table[Key] extends object ? Texts<Table[Key]> : string }
type Catalogue = Texts<typeof zhCN>

declare module 'i18next' {
  interface CustomTypeOptions {
    resources: { translation: Catalogue }
  }
}

/** A key path of the message catalogue, such as `updater.newVersionFound`. */
export type TextKey = ParseKeys

type Namespace = { [Key in keyof Catalogue]: Catalogue[Key] extends object ? Key : never }[keyof Catalogue]

/** The languages in the order in which the display-language setting offers them; `value` brings their texts. */
export const languageList = [
  { lng: 'en-US', lang: 'English', value: async () => (await import('./locales/en-US.json')).default },
  { lng: 'zh-CN', lang: '简体中文', value: async () => (await import('./locales/zh-CN.json')).default },
] as const

const fallbackLanguage: Language = 'zh-CN'

const currentLanguage = shallowRef<Language>(fallbackLanguage)

i18next.on('languageChanged', (lng) => {
  currentLanguage.value = languageList.find((entry) => entry.lng === lng)?.lng ?? fallbackLanguage
})

/** The language of this page; views and computed values that read it follow its change. */
export const language = readonly(currentLanguage)

/** Looks a text up: for scripts what `$t` is for templates, and as quick to follow a change of language. */
export const t: TFunction = new Proxy(i18next.t, {
  apply(lookUp, self, args) {
    void currentLanguage.value
    return Reflect.apply(lookUp, self, args)
  },
})

/** The text whose key is known only at run time, as that of a trigger type; the key where there is no text. */
export function textIn(namespace: Namespace, key: string, params?: Record<string, unknown>): string {
  const isKey = (path: string): path is TextKey => i18next.exists(path)
  const path = `${namespace}.${key}`
  return isKey(path) ? t(path, { ...params }) : key
}

/** A value that brings its own texts, as the definitions of atoms do. */
export type BilingualText = Record<Language, string>

function isI18n(value: unknown): value is BilingualText {
  return typeof value === 'object' && value !== null && languageList.every(({ lng }) => lng in value)
}

/** The text to show for a value that is a text already, or bilingual. */
export function translate(value: unknown, params?: Record<string, unknown>): string {
  if (typeof value === 'string') return value
  if (!isI18n(value)) return ''
  const text = value[currentLanguage.value]
  return params ? text.replace(/{{(.*?)}}/g, (_, name: string) => String(params[name.trim()] ?? '')) : text
}

function install(app: App): void {
  app.use(I18NextVue, { i18next })
  watchEffect(() => {
    document.documentElement.lang = currentLanguage.value
  })
}

/** The page's languages, and the plug-in that gives its views `$t`. */
export const i18next_default = Object.assign(i18next, { isI18n, translate, install })

/** Loads the language that this page starts in; a page waits for it before it mounts. */
export async function setUpLanguages(): Promise<void> {
  await i18next
    .use(LanguageDetector)
    .use({
      type: 'backend',
      read: async (lng: string, _namespace: string) =>
        languageList.find((entry) => entry.lng === lng)?.value(),
    })
    // Texts have no plural forms: a parameter named `count` is a parameter like any other.
    .use({ type: 'i18nFormat', handleAsObject: true, addLookupKeys: (keys: string[]) => keys })
    .init({
      // Both catalogues hold the same keys, so an English page has no use for the Chinese one.
      fallbackLng: { 'en-US': [], default: [fallbackLanguage] },
      supportedLngs: languageList.map(({ lng }) => lng),
      load: 'currentOnly',
      // The title of a plug-in's tab may be the name of a group.
      returnedObjectHandler: (key) => key,
      interpolation: { escapeValue: false },
    })
}
