import { useUserSetting } from '@/app/settings/user-setting'
import { confirm } from '@/foundation/page/global-modal'
import { t } from '@/foundation/i18n/i18n'
import { eventBus_default } from '@/foundation/page/event-bus'
import { getCurrentRoute } from '@/foundation/page/navigation'
import { mayClosePage } from '@/foundation/page/exits'
import { windowManager } from '@/foundation/platform/platform'
import { h } from 'vue'
import CloseTip from './CloseTip.vue'

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    /**
     * Emitted when the user clicks the close button of the window while the editor is open. This only saves
     * the robot and closes the editor. The window stays open.
     */
    leaveEditor: []
  }
}

const askToExit = () =>
  confirm({
    title: t('closeConfirmExit'),
    content: () => h(CloseTip),
    okText: t('confirm'),
    cancelText: t('cancel'),
  })

/** Returns the function that handles a click on the close button of the main window. */
export function useCloseApp() {
  const settings = useUserSetting()
  let isAsking = false

  async function closeApp(): Promise<void> {
    if (getCurrentRoute().meta.closeConfirm === false) return void eventBus_default.$emit('leaveEditor')
    if (isAsking) return
    isAsking = true
    const isConfirmed = await askToExit()
    isAsking = false
    if (!isConfirmed) return
    if (settings.userSetting.commonSetting.closeMainPage) await windowManager.hideWindow()
    else if (await mayClosePage()) windowManager.closeWindow()
  }

  return { closeApp }
}
