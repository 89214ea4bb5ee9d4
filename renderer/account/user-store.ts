import { getExecutorStatus, stopSchedulingTask } from '@/api/engine/executor'
import { eventBus_default } from '@/foundation/page/event-bus'
import { ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { confirm } from '@/foundation/page/global-modal'
import { t } from '@/foundation/i18n/i18n'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { getCurrentRoute, useRouteList, useRoutePush } from '@/foundation/page/navigation'
import { delay } from 'es-toolkit'
import { taskNotify } from '@/api/engine/triggers'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { logout, userInfo, type AccountInfo, type Tenant } from '@/api/console/accounts'
import { findFirstPermittedRoute, isPermitted, usePermissionStore } from './permission-store'
import { tryToLoadPermissions } from './try-to-load-permissions'

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    /**
     * Emitted when all robots have to stop. The store that has started robots in this window then stops each
     * of them separately, because the engine may not know about all of them.
     */
    stopRuns: []
  }
}

const stopTimeLimit = 10_000

export const isRobotRunning = async (options?: RequestOptions): Promise<boolean> =>
  (await getExecutorStatus(options))?.running === true

/** Stops all robots that the engine is running, including those that weren't started in this window. */
export function stopAllRuns(): Promise<void> {
  eventBus_default.$emit('stopRuns')
  return stopSchedulingTask()
}

/**
 * Stops all robots and waits until none is running. Throws an error if a robot is still running after ten
 * seconds.
 */
async function stopRunningRobot(): Promise<void> {
  await stopAllRuns()
  const deadline = Date.now() + stopTimeLimit
  while (await isRobotRunning()) {
    if (Date.now() > deadline) {
      const text = t('arrange.stopRunningOrDebugFirst')
      void message.warning(text)
      throw new ReportedError(text)
    }
    await delay(300)
  }
}

/** Stores the signed-in user and the current workspace. */
export const useUserStore = defineStore('user', () => {
  const currentUserInfo = shallowRef<AccountInfo>()
  const currentTenant = shallowRef<Tenant | null>(null)
  /** The account of the signed-in user, or undefined if nobody is signed in. */
  const loginStatus = computed(() => currentUserInfo.value)

  async function getUserInfo(): Promise<AccountInfo> {
    currentUserInfo.value ??= await userInfo()
    return currentUserInfo.value
  }

  /**
   * Called before the user switches to another workspace. If a robot is running, asks the user whether to
   * stop it. Throws an error if the user refuses, so that the switch is cancelled.
   */
  async function beforeSwitch(): Promise<void> {
    if (!(await isRobotRunning())) return
    const isStopped = await confirm({
      title: t('common.warning'),
      content: t('common.switchWorkspaceInterruptRunningConfirm'),
      okText: t('confirm'),
      cancelText: t('cancel'),
      maskClosable: false,
      onOk: stopRunningRobot,
    })
    if (!isStopped) throw new ReportedError(t('common.userCancelSwitchWorkspace'))
  }

  async function switchTenant(tenant: Tenant): Promise<void> {
    if (currentTenant.value?.id === tenant.id) return
    const isPageStart = !currentTenant.value
    // Change the workspace before loading its permissions, so that the visible lists load their new content
    // immediately.
    currentTenant.value = tenant
    const permissions = usePermissionStore()
    permissions.reset()
    // If the page has just opened, load the permissions without the loading overlay, because the user can
    // already use the page.
    if (isPageStart) await permissions.initPermission()
    if (!(await tryToLoadPermissions())) return
    // Stop here if the user has switched to yet another workspace while the permissions were being loaded.
    if (currentTenant.value !== tenant) return
    const route = findFirstPermittedRoute(permissions, useRouteList())
    // After a reload of the page, stay on the current route if the workspace permits this route.
    const mayStay = isPageStart && isPermitted(permissions, getCurrentRoute())
    if (route && !mayStay) void useRoutePush(route)
    await taskNotify({ event: 'login' })
  }

  return { currentUserInfo, currentTenant, loginStatus, getUserInfo, beforeSwitch, switchTenant, logout }
})
