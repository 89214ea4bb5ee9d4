import { usePermissionStore } from '@/account/permission-store'
import { useRouteList } from '@/foundation/page/navigation'
import { computed, type ComputedRef } from 'vue'
import type { RouteRecordRaw } from 'vue-router'

/**
 * A tab in the title bar of the main window, such as Designer. Each tab has several screens, which are listed
 * in the side menu.
 */
interface RouteGroup {
  name: string
  children: readonly RouteRecordRaw[]
}

/**
 * Returns the tabs of the title bar that the user may open in the current workspace, in the order of the
 * route table.
 */
export function useRouteGroups(): ComputedRef<RouteGroup[]> {
  const permissions = usePermissionStore()
  const isOffered = ({ name, meta }: RouteRecordRaw) =>
    meta?.show && (!meta.permission || permissions.can(meta.resource ?? String(name)))

  return computed<RouteGroup[]>((before) => {
    // When the user switches to another workspace, keep the old tabs until the new permissions are loaded.
    if (!permissions.fetched && before) return before
    return useRouteList()
      .filter(isOffered)
      .map(({ name, children = [] }) => ({ name: String(name), children }))
  })
}
