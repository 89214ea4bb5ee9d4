import { getExecutorStatus, stopSchedulingTask } from '@/api/engine/executor'
import { eventBus_default } from '@/foundation/page/event-bus'
import { ToldError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { confirm } from '@/foundation/page/global-modal'
import { t } from '@/foundation/i18n/i18n'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { currentRoute, useRouteList, useRoutePush } from '@/foundation/page/navigation'
import { delay } from 'es-toolkit'
import { taskNotify } from '@/api/engine/triggers'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { logout, userInfo, type AccountInfo, type Tenant } from '@/api/console/accounts'
import { findFirstPermittedRoute, isPermitted, usePermissionStore } from './permission-store'
import { requirePermissions } from './require-permissions'

declare module '@/foundation/page/event-bus' {
  interface PageEvents {
    /** The engine's list may lack those that this window has started: they are stopped by their robots. */
    stopRuns: []
  }
}

const stopTimeLimit = 10_000

export const isRobotRunning = async (options?: RequestOptions) =>
  (await getExecutorStatus(options))?.running === true

/** Stops whatever the engine runs, also what this window has not started. */
export function stopAllRuns(): Promise<void> {
  eventBus_default.$emit('stopRuns')
  return stopSchedulingTask()
}

/** Fails when it goes on running. */
async function stopRunningRobot(): Promise<void> {
  await stopAllRuns()
  const deadline = Date.now() + stopTimeLimit
  while (await isRobotRunning()) {
    if (Date.now() > deadline) {
      const text = t('arrange.stopRunningOrDebugFirst')
      void message.warning(text)
      throw new ToldError(text)
    }
    await delay(300)
  }
}

/** Who is signed in, and the workspace entered. */
export const useUserStore = defineStore('user', () => {
  const currentUserInfo = shallowRef<AccountInfo>()
  const currentTenant = shallowRef<Tenant | null>(null)
  /** The account itself, which counts as true; nothing while nobody is known to be signed in. */
  const loginStatus = computed(() => currentUserInfo.value)

  async function getUserInfo(): Promise<AccountInfo> {
    currentUserInfo.value ??= await userInfo()
    return currentUserInfo.value
  }

  /** Asks before a switch of the workspace interrupts a run; fails when the switch must not go on. */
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
    if (!isStopped) throw new ToldError(t('common.userCancelSwitchWorkspace'))
  }

  async function switchTenant(tenant: Tenant): Promise<void> {
    if (currentTenant.value?.id === tenant.id) return
    const isPageStart = !currentTenant.value
    // First, so that whatever watches the workspace reloads at once.
    currentTenant.value = tenant
    const permissions = usePermissionStore()
    permissions.reset()
    // At the start the page is usable already, and is not to be covered.
    if (isPageStart) await permissions.initPermission()
    if (!(await requirePermissions())) return
    // A later switch has taken over meanwhile.
    if (currentTenant.value !== tenant) return
    const route = findFirstPermittedRoute(permissions, useRouteList())
    // A page that has been reloaded shows again what it showed.
    const mayStay = isPageStart && isPermitted(permissions, currentRoute())
    if (route && !mayStay) void useRoutePush(route)
    await taskNotify({ event: 'login' })
  }

  return { currentUserInfo, currentTenant, loginStatus, getUserInfo, beforeSwitch, switchTenant, logout }
})
