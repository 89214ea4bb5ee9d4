import { useUserSetting } from '@/app/settings/user-setting'
import { confirm } from '@/foundation/page/global-modal'
import { t } from '@/foundation/i18n/i18n'
import { eventBus_default } from '@/foundation/page/event-bus'
import { currentRoute } from '@/foundation/page/navigation'
import { mayEnd } from '@/foundation/page/ways-out'
import { windowManager } from '@/foundation/platform/platform'
import { h } from 'vue'
import CloseTip from './CloseTip.vue'

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    /** The window's close button was pressed in the editor, which saves and goes back instead. */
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

/** What a request to close the main window leads to. */
export function useCloseApp() {
  const settings = useUserSetting()
  let isAsking = false

  async function closeApp(): Promise<void> {
    if (currentRoute().meta.closeConfirm === false) return void eventBus_default.$emit('leaveEditor')
    if (isAsking) return
    isAsking = true
    const isConfirmed = await askToExit()
    isAsking = false
    if (!isConfirmed) return
    if (settings.userSetting.commonSetting.closeMainPage) await windowManager.hideWindow()
    else if (await mayEnd()) windowManager.closeWindow()
  }

  return { closeApp }
}
