import { shared } from '../helpers/promises'
import { t } from '../i18n/i18n'
import { windowManager } from '../platform/platform'
import { comeForward } from '../platform/window-moves'
import { confirm } from './global-modal'

/** Whether the client may quit over something that would be lost with it. */
export const askToQuit = shared(() => {
  comeForward()
  return confirm({
    title: t('closeConfirmExit'),
    content: t('common.unsavedIsLost'),
    okText: t('confirm'),
    cancelText: t('cancel'),
    wrapClassName: 'above-loading',
  })
})

/** For as long as another window stands in for this hidden one, and alone holds its work. Gives the end of that. */
export const guardStandIn = () =>
  windowManager.onLeaveRequest(async () => {
    const isAgreed = await askToQuit()
    if (!isAgreed) await windowManager.hideWindow()
    return isAgreed
  })
