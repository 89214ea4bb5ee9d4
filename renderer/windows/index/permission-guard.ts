import { findFirstPermittedRoute, isPermitted, usePermissionStore } from '@/account/permission-store'
import { GlobalModal } from '@/foundation/page/global-modal'
import { t } from '@/foundation/i18n/i18n'
import { useRouteList } from '@/foundation/page/navigation'
import type { NavigationGuardReturn, RouteLocationNormalized } from 'vue-router'

/** The console could not be asked: that is no refusal, so the user may ask again. */
const askToRetry = () =>
  new Promise<boolean>((resolve) => {
    GlobalModal.confirm({
      title: t('networkError'),
      okText: t('updater.retry'),
      cancelText: t('login'),
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    })
  })

function leaveForSignIn(address: string): false {
  window.location.href = address
  return false
}

/** Shows no module that the workspace may not use; with none at all, the way leads back to sign-in. */
export async function permissionGuard(target: RouteLocationNormalized): Promise<NavigationGuardReturn> {
  if (!target.meta.permission) return true
  const permissions = usePermissionStore()
  await permissions.initPermission()
  while (!permissions.fetched) {
    if (!(await askToRetry())) return leaveForSignIn('/boot.html')
    await permissions.initPermission()
  }
  if (isPermitted(permissions, target)) return true
  return findFirstPermittedRoute(permissions, useRouteList()) ?? leaveForSignIn('/boot.html?code=403')
}
