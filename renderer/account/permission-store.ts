import { getUserEntitlements } from '@/api/console/entitlements'
import { isPlainObject } from 'es-toolkit'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import type { RouteLocationNormalized, RouteRecordRaw } from 'vue-router'

/**
 * An area of the main window that the user may open in the current workspace, such as the list of robots to
 * edit.
 */
interface PermissionEntry {
  resource: string
  actions?: string[]
  /**
   * The name of the flag in the server's response that says whether the user may open this area of the main
   * window.
   */
  permissionKey: string
}

const modules = [
  { resource: 'designer', permissionKey: 'moduleDesigner' },
  { resource: 'actuator', permissionKey: 'moduleExecutor' },
  { resource: 'console', permissionKey: 'moduleConsole' },
  { resource: 'applicationMarket', permissionKey: 'moduleMarket' },
] as const

async function permission(): Promise<PermissionEntry[]> {
  const flags = await getUserEntitlements()
  if (!isPlainObject(flags)) throw new Error('The entitlements are missing')
  return modules
    .filter(({ permissionKey }) => flags[permissionKey])
    .map((module) => ({ ...module, actions: ['all'] }))
}

/**
 * Stores which areas of the main window the user may open in the current workspace, such as the list of
 * robots to edit.
 */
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
    // Returns false if the user has switched to another workspace during the request. The response then
    // belongs to the previous workspace and is ignored.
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
        // If the user has switched to another workspace during this request, wait for the request for the new
        // workspace instead.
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
   * Called when the user enters another workspace. The old permissions are kept until the new ones have been
   * loaded, so that the page doesn't flicker.
   */
  function reset(): void {
    fetched.value = false
    loading = undefined
  }

  return { permissionAction, fetched, initPermission, setPermission, can, reset }
})

type Permissions = Pick<ReturnType<typeof usePermissionStore>, 'can'>

/** Returns whether the user may open a route of the main window in the current workspace. */
export function isPermitted(
  { can }: Permissions,
  { name, meta }: Pick<RouteLocationNormalized, 'name' | 'meta'>,
): boolean {
  return !meta.permission || can(meta.resource ?? String(name))
}

/**
 * Returns the first route of the main window that the user may open in the current workspace. Returns null if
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
