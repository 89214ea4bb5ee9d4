import { ref } from 'vue'
import { TENANT_KEY } from '@/account/auth/stored-tenant'
import { isInSchedulingMode, leaveSchedulingMode } from '@/app/scheduling-mode'
import { message } from '@/foundation/page/feedback'
import { t } from '@/foundation/i18n/i18n'
import { utilsManager } from '@/foundation/platform/platform'
import { storage } from '@/foundation/platform/storage'

const OFFLINE_TENANT = '1'

function restoreTenant(id: string | null): void {
  if (id === null) storage.remove(TENANT_KEY)
  else storage.set(TENANT_KEY, id)
}

/** Goes over to offline use: the shell then starts the engine and this page anew. */
export function useOfflineEntry(isOffline = false) {
  const isEntering = ref(false)
  // An installation that is set to offline use has never gone over, and nobody can sign in there.
  if (isOffline) storage.set(TENANT_KEY, OFFLINE_TENANT)
  // No console sends tasks there.
  if (isOffline && isInSchedulingMode()) leaveSchedulingMode()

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
