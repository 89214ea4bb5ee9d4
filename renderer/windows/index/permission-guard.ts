import { findFirstPermittedRoute, isPermitted, usePermissionStore } from '@/account/permission-store'
import { tryToLoadPermissions } from '@/account/try-to-load-permissions'
import { useRouteList } from '@/foundation/page/navigation'
import type { NavigationGuardReturn, RouteLocationNormalized } from 'vue-router'

/**
 * Navigation guard of the router. If the user may not open the requested route in this workspace, the first
 * permitted route is opened instead. If there is none, the sign-in page is opened.
 */
export async function permissionGuard(target: RouteLocationNormalized): Promise<NavigationGuardReturn> {
  if (!target.meta.permission) return true
  if (!(await tryToLoadPermissions())) return false
  const permissions = usePermissionStore()
  if (isPermitted(permissions, target)) return true
  const route = findFirstPermittedRoute(permissions, useRouteList())
  if (!route) location.href = '/boot.html?code=403'
  return route ?? false
}
