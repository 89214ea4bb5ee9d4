import type { Language } from '@common/app'
import i18next, { type ParseKeys, type TFunction } from 'i18next'
import LanguageDetector from 'i18next-browser-languagedetector'
import I18NextVue from 'i18next-vue'
import { readonly, shallowRef, watchEffect, type App } from 'vue'
import type zhCN from './locales/zh-CN.json'

type TextsOf<Table> = { [Key in keyof Table]: Table[Key] extends object ? TextsOf<Table[Key]> : string }
type Catalogue = TextsOf<typeof zhCN>

declare module 'i18next' {
  interface CustomTypeOptions {
    resources: { translation: Catalogue }
  }
}

/** The key of a text in the language files, such as `updater.newVersionFound`. */
export type TextKey = ParseKeys

type Namespace = { [Key in keyof Catalogue]: Catalogue[Key] extends object ? Key : never }[keyof Catalogue]

/**
 * The languages that the user can choose in the settings, in this order. `value` loads all texts of a
 * language.
 */
export const languageList = [
  { lng: 'en-US', lang: 'English', value: async () => (await import('./locales/en-US.json')).default },
  { lng: 'zh-CN', lang: '简体中文', value: async () => (await import('./locales/zh-CN.json')).default },
] as const

const fallbackLanguage: Language = 'zh-CN'

const currentLanguage = shallowRef<Language>(fallbackLanguage)

i18next.on('languageChanged', (lng) => {
  currentLanguage.value = languageList.find((entry) => entry.lng === lng)?.lng ?? fallbackLanguage
})

/**
 * The current language of this page. If a Vue component reads this ref, the component is updated when the
 * language changes.
 */
export const language = readonly(currentLanguage)

/**
 * Returns the text for a key, in the current language. Use `t` in scripts and `$t` in templates. In both
 * cases, Vue components are updated when the language changes.
 */
export const t: TFunction = new Proxy(i18next.t, {
  apply(lookUp, self, args) {
    void currentLanguage.value
    return Reflect.apply(lookUp, self, args)
  },
})

/**
 * Returns the text for a key that is only known at run time, for example because the server has sent it.
 * Returns the key itself if there is no such text.
 */
export function lookUpText(namespace: Namespace, key: string, params?: Record<string, unknown>): string {
  const isKey = (path: string): path is TextKey => i18next.exists(path)
  const path = `${namespace}.${key}`
  return isKey(path) ? t(path, { ...params }) : key
}

/** An object that contains the same text in every language, such as the name of an action. */
export type BilingualText = Record<Language, string>

function isI18n(value: unknown): value is BilingualText {
  return typeof value === 'object' && value !== null && languageList.every(({ lng }) => lng in value)
}

/**
 * Returns the text in the current language if `value` is a `BilingualText`. Returns a string unchanged, and
 * an empty string for all other values.
 */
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

/** The i18next instance. It is also the Vue plug-in that provides `$t` to the templates of a page. */
export const i18next_default = Object.assign(i18next, { isI18n, translate, install })

/**
 * Loads the texts in the initial language of the page. Every page awaits this function before mounting its
 * Vue app.
 */
export async function setUpLanguages(): Promise<void> {
  await i18next
    .use(LanguageDetector)
    .use({
      type: 'backend',
      read: async (lng: string, _namespace: string) =>
        languageList.find((entry) => entry.lng === lng)?.value(),
    })
    // If a parameter is named `count`, i18next looks for a plural form of the text. Our texts have no plural
    // forms, so this plug-in turns the search off.
    .use({ type: 'i18nFormat', handleAsObject: true, addLookupKeys: (keys: string[]) => keys })
    .init({
      // By default, i18next also loads the texts of the fallback language. An English page doesn't need them,
      // because both language files have the same keys.
      fallbackLng: { 'en-US': [], default: [fallbackLanguage] },
      supportedLngs: languageList.map(({ lng }) => lng),
      load: 'currentOnly',
      // A plug-in can choose any string as the title of its settings tab. If this string happens to be the
      // key of a whole group of texts, display the string itself.
      returnedObjectHandler: (key) => key,
      interpolation: { escapeValue: false },
    })
}
