import { t } from '@/foundation/i18n/i18n'

/** The name of the main process in stored robots. It's the same in all languages. */
export const MAIN_PROCESS_NAME = '主流程'

export const getProcessTitle = (name: string) =>
  name === MAIN_PROCESS_NAME ? t('arrange.mainProcess') : name
