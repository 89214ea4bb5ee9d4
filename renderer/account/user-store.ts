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
import { waitForPermissions } from './wait-for-permissions'

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    /**
     * Emitted when all runs have to stop. The engine may not list all runs that this window has started. So
     * the window also stops each of them separately.
     */
    stopRuns: []
  }
}

const stopTimeLimit = 10_000

export const isRobotRunning = async (options?: RequestOptions) =>
  (await getExecutorStatus(options))?.running === true

/** Stops all runs of the engine, including runs that weren't started by this window. */
export function stopAllRuns(): Promise<void> {
  eventBus_default.$emit('stopRuns')
  return stopSchedulingTask()
}

/**
 * Stops all runs and waits until no robot is running. Throws an error if a robot is still running after ten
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
  /**
   * The account of the signed-in user, or undefined. Use this value as a condition to check whether somebody
   * is signed in.
   */
  const loginStatus = computed(() => currentUserInfo.value)

  async function getUserInfo(): Promise<AccountInfo> {
    currentUserInfo.value ??= await userInfo()
    return currentUserInfo.value
  }

  /**
   * Called before the user switches to another workspace. If a robot is running, asks the user whether to
   * stop the robot. Throws an error if the switch must not take place.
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
    // Set the workspace first: components that depend on the workspace then reload their data immediately.
    currentTenant.value = tenant
    const permissions = usePermissionStore()
    permissions.reset()
    // When the page has just opened, load the permissions without an overlay, because the user can already
    // use the page.
    if (isPageStart) await permissions.initPermission()
    if (!(await waitForPermissions())) return
    // The user has switched to another workspace in the meantime.
    if (currentTenant.value !== tenant) return
    const route = findFirstPermittedRoute(permissions, useRouteList())
    // After a reload, the page displays the same screen as before, if the workspace may use this screen.
    const mayStay = isPageStart && isPermitted(permissions, getCurrentRoute())
    if (route && !mayStay) void useRoutePush(route)
    await taskNotify({ event: 'login' })
  }

  return { currentUserInfo, currentTenant, loginStatus, getUserInfo, beforeSwitch, switchTenant, logout }
})
