import { t } from '@/foundation/i18n/i18n'

/** The stored name of a robot's main flow. It's the same in all languages of the user interface. */
export const MAIN_PROCESS_NAME = '主流程'

export const translateMainProcessName = (name: string): string =>
  name === MAIN_PROCESS_NAME ? t('arrange.mainProcess') : name
