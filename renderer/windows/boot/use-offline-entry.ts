import { ref, type Ref } from 'vue'
import { TENANT_KEY } from '@/account/auth/stored-tenant'
import { isInSchedulingMode, returnToNormalMode } from '@/app/scheduling-mode'
import { message } from '@/foundation/page/feedback'
import { t } from '@/foundation/i18n/i18n'
import { utilsManager } from '@/foundation/platform/platform'
import { storage } from '@/foundation/platform/storage'

const OFFLINE_TENANT = '1'

function restoreTenant(id: string | null): void {
  if (id === null) storage.remove(TENANT_KEY)
  else storage.set(TENANT_KEY, id)
}

/**
 * Lets the user switch to offline mode, which needs no account. Electron's main process then restarts the
 * engine and reloads this page.
 */
export function useOfflineEntry(isOffline = false): {
  isEntering: Ref<boolean>
  enterOffline: () => Promise<void>
} {
  const isEntering = ref(false)
  // In offline mode, make sure that the workspace for this mode is selected. The client may have been
  // installed in offline mode, so that nobody has ever switched to it.
  if (isOffline) storage.set(TENANT_KEY, OFFLINE_TENANT)
  // In scheduling mode, the client only runs tasks that the remote server sends. Offline mode has no remote
  // server, so return to the normal mode.
  if (isOffline && isInSchedulingMode()) returnToNormalMode()

  async function enterOffline(): Promise<void> {
    const tenantBefore = storage.get(TENANT_KEY)
    isEntering.value = true
    storage.set(TENANT_KEY, OFFLINE_TENANT)
    const hasEntered = await utilsManager.invoke('enter-offline').catch((error) => {
      console.error('进入离线模式失败: ', error)
      void message.error(t('auth.offlineEnterFailed'))
      return false
    })
    if (hasEntered) return
    restoreTenant(tenantBefore)
    isEntering.value = false
  }

  return { isEntering, enterOffline }
}
