import { usePermissionStore } from '@/account/permission-store'
import { useRouteList } from '@/foundation/page/navigation'
import { computed, type ComputedRef } from 'vue'
import type { RouteRecordRaw } from 'vue-router'

/**
 * A module of the main window, such as the designer. It has a tab in the title bar, and a side menu with its
 * pages.
 */
interface RouteGroup {
  name: string
  children: readonly RouteRecordRaw[]
}

/** Returns the modules that are available in the current workspace, in the order of the route table. */
export function useRouteGroups(): ComputedRef<RouteGroup[]> {
  const permissions = usePermissionStore()
  const isOffered = ({ name, meta }: RouteRecordRaw) =>
    meta?.show && (!meta.permission || permissions.can(meta.resource ?? String(name)))

  return computed<RouteGroup[]>((before) => {
    // After a switch to another workspace, keep the old tabs until the new permissions are loaded.
    if (!permissions.fetched && before) return before
    return useRouteList()
      .filter(isOffered)
      .map(({ name, children = [] }) => ({ name: String(name), children }))
  })
}
