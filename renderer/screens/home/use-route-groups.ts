import { usePermissionStore } from '@/account/permission-store'
import { useRouteList } from '@/foundation/page/navigation'
import { computed, type ComputedRef } from 'vue'
import type { RouteRecordRaw } from 'vue-router'

/** A module of the main window: a tab of the title bar, with the pages of its side menu. */
interface RouteGroup {
  name: string
  children: readonly RouteRecordRaw[]
}

/** The modules that the workspace may use, in the order of the route table. */
export function useRouteGroups(): ComputedRef<RouteGroup[]> {
  const permissions = usePermissionStore()
  const isOffered = ({ name, meta }: RouteRecordRaw) =>
    meta?.show && (!meta.permission || permissions.can(meta.resource ?? String(name)))

  return computed<RouteGroup[]>((before) => {
    // While another workspace's permissions are on their way, the tabs stay.
    if (!permissions.fetched && before) return before
    return useRouteList()
      .filter(isOffered)
      .map(({ name, children = [] }) => ({ name: String(name), children }))
  })
}
