import { getAllowedModules } from '@/api/console/entitlements'
import { isPlainObject } from 'es-toolkit'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import type { RouteLocationNormalized, RouteRecordRaw } from 'vue-router'

/** A module of the client that the current workspace may use, such as the designer. */
interface PermissionEntry {
  resource: string
  actions?: string[]
  /** The name of the entitlement that permits the module. */
  permissionKey: string
}

const modules = [
  { resource: 'designer', permissionKey: 'moduleDesigner' },
  { resource: 'actuator', permissionKey: 'moduleExecutor' },
  { resource: 'console', permissionKey: 'moduleConsole' },
  { resource: 'applicationMarket', permissionKey: 'moduleMarket' },
] as const

async function permission(): Promise<PermissionEntry[]> {
  const flags = await getAllowedModules()
  if (!isPlainObject(flags)) throw new Error('The entitlements are missing')
  return modules
    .filter(({ permissionKey }) => flags[permissionKey])
    .map((module) => ({ ...module, actions: ['all'] }))
}

/** Stores which modules of the client the signed-in user may use in the current workspace. */
export const usePermissionStore = defineStore('permission', () => {
  const permissionAction = shallowRef<PermissionEntry[]>([])
  const fetched = ref(false)
  let loading: Promise<void> | undefined

  const setPermission = (entries: PermissionEntry[]) => void (permissionAction.value = entries)

  function initPermission(): Promise<void> {
    if (fetched.value) return Promise.resolve()
    return (loading ??= load())
  }

  function load(): Promise<void> {
    // After `reset`, a pending response belongs to the previous workspace and is ignored.
    const isCurrent = () => loading === request
    const request: Promise<void> = permission()
      .then((entries) => {
        if (!isCurrent()) return
        setPermission(entries)
        fetched.value = true
      })
      .catch((error) => {
        console.error('[Permission] fetch failed', error)
        if (isCurrent()) setPermission([])
      })
      .then(() => {
        // The workspace has changed during the request. The caller needs the permissions for the new
        // workspace, so wait for the new request.
        if (!isCurrent()) return loading
        loading = undefined
      })
    return request
  }

  function can(resource: string, action = 'all'): boolean {
    return permissionAction.value.some(
      (entry) => entry.resource === resource && entry.actions?.includes(action),
    )
  }

  /**
   * Called when the user enters another workspace. The old permissions stay until the new ones have been
   * loaded, so that the page doesn't flicker.
   */
  function reset(): void {
    fetched.value = false
    loading = undefined
  }

  return { permissionAction, fetched, initPermission, setPermission, can, reset }
})

type Permissions = Pick<ReturnType<typeof usePermissionStore>, 'can'>

/** Returns whether the current workspace may use the screen of a route. */
export function isPermitted(
  { can }: Permissions,
  { name, meta }: Pick<RouteLocationNormalized, 'name' | 'meta'>,
): boolean {
  return !meta.permission || can(meta.resource ?? String(name))
}

/**
 * Returns the location of the first module in the route table that the workspace may use. Returns null if
 * there is none.
 */
export function findFirstPermittedRoute(
  permissions: Permissions,
  routes: readonly RouteRecordRaw[],
): { name: string } | null {
  for (const { name, meta, children = [] } of routes) {
    if (meta?.permission && typeof name === 'string' && isPermitted(permissions, { name, meta })) {
      return { name }
    }
    const nested = findFirstPermittedRoute(permissions, children)
    if (nested) return nested
  }
  return null
}
