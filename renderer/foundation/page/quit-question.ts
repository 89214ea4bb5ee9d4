import { shared } from '../helpers/promises'
import { t } from '../i18n/i18n'
import { comeForward } from '../platform/window-moves'
import { confirm } from './global-modal'

let openQuestions = 0

/** Whether the user has yet to say if something may be lost. */
export const isAskingToLose = () => openQuestions > 0

const askToLose = (title: 'closeConfirmExit' | 'unsaved.leavePage') =>
  shared(() => {
    comeForward()
    openQuestions++
    return confirm({
      title: t(title),
      content: t('common.unsavedIsLost'),
      okText: t('confirm'),
      cancelText: t('cancel'),
      wrapClassName: 'above-loading',
    }).finally(() => openQuestions--)
  })

/** Whether the client may quit over something that would be lost with it. */
export const askToQuit = askToLose('closeConfirmExit')

/** The same for a page that another one is to replace. */
export const askToLeavePage = askToLose('unsaved.leavePage')
