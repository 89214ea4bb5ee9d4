import { getEntitlement } from '@/api/console/entitlements'
import { isPlainObject } from 'es-toolkit'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import type { RouteLocationNormalized, RouteRecordRaw } from 'vue-router'

/** A module that the current workspace may use. */
interface PermissionEntry {
  resource: string
  actions?: string[]
  /** The entitlement that granted it. */
  permissionKey: string
}

const modules = [
  { resource: 'designer', permissionKey: 'moduleDesigner' },
  { resource: 'actuator', permissionKey: 'moduleExecutor' },
  { resource: 'console', permissionKey: 'moduleConsole' },
  { resource: 'applicationMarket', permissionKey: 'moduleMarket' },
] as const

async function permission(): Promise<PermissionEntry[]> {
  const flags = await getEntitlement()
  if (!isPlainObject(flags)) throw new Error('The entitlements are missing')
  return modules
    .filter(({ permissionKey }) => flags[permissionKey])
    .map((module) => ({ ...module, actions: ['all'] }))
}

/** Which modules the signed-in user may use in the current workspace. */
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
    // After a reset, the answer under way belongs to the workspace before.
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
        // Whoever waits for permissions wants those of the workspace that has come after.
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

  /** Another workspace is entered. What the one before granted stays until the answer, so that nothing flickers. */
  function reset(): void {
    fetched.value = false
    loading = undefined
  }

  return { permissionAction, fetched, initPermission, setPermission, can, reset }
})

type Permissions = Pick<ReturnType<typeof usePermissionStore>, 'can'>

/** Whether the workspace may use what a route shows. */
export function isPermitted(
  { can }: Permissions,
  { name, meta }: Pick<RouteLocationNormalized, 'name' | 'meta'>,
): boolean {
  return !meta.permission || can(meta.resource ?? String(name))
}

/** The first group of the route table that may be entered, as a location; null when there is none. */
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
