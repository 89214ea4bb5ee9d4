import { shared } from '../helpers/promises'
import { t } from '../i18n/i18n'
import { bringThisWindowToFront } from '../platform/window-moves'
import { confirm } from './global-modal'

let openQuestions = 0

/** Returns whether a dialog is open that asks the user if unsaved work may be lost. */
export const isUnsavedWorkQuestionOpen = (): boolean => openQuestions > 0

const createLossQuestion = (title: 'closeConfirmExit' | 'unsaved.leavePage') =>
  shared(() => {
    bringThisWindowToFront()
    openQuestions++
    return confirm({
      title: t(title),
      content: t('common.unsavedIsLost'),
      okText: t('confirm'),
      cancelText: t('cancel'),
      wrapClassName: 'above-loading',
    }).finally(() => openQuestions--)
  })

/** Asks the user whether the client may quit, although unsaved work will be lost. */
export const confirmQuit = createLossQuestion('closeConfirmExit')

/** Asks the user whether this page may be closed, although unsaved work will be lost. */
export const confirmLeavingPage = createLossQuestion('unsaved.leavePage')
