/*
 * Asks the user to confirm before the main window closes. After a confirmation, the setting
 * `closeMainPage` decides between hiding the window and closing it.
 */
import { useUserSetting } from '@/flow/user-setting'
import { GlobalModal } from '@/foundation/global-modal'
import { t } from '@/foundation/i18n'
import { windowManager } from '@/foundation/platform'
import { h } from 'vue'
import CloseTip from './CloseTip.vue'

const askToExit = () =>
  new Promise<boolean>((resolve) => {
    GlobalModal.confirm({
      title: t('closeConfirmExit'),
      content: () => h(CloseTip),
      okText: t('confirm'),
      cancelText: t('cancel'),
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    })
  })

/** What a request to close the main window leads to. */
export function useCloseApp() {
  const settings = useUserSetting()
  // While the dialog is open, further requests to close are ignored, so there is at most one
  // dialog for each call of `useCloseApp`.
  let isAsking = false

  async function closeApp(): Promise<void> {
    if (isAsking) return
    isAsking = true
    const isConfirmed = await askToExit()
    isAsking = false
    if (!isConfirmed) return
    // Read only after the confirmation, so a change made while the dialog was open counts.
    if (settings.userSetting.commonSetting.closeMainPage) await windowManager.hideWindow()
    else windowManager.closeWindow()
  }

  return { closeApp }
}
