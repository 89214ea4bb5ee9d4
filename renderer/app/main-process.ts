import { t } from '@/foundation/i18n/i18n'

/** As it is stored, in every language. */
export const MAIN_PROCESS_NAME = '主流程'

export const processTitle = (name: string) => (name === MAIN_PROCESS_NAME ? t('arrange.mainProcess') : name)
